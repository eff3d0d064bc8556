#pragma once
#include "core/log.h"
#include "fields.h"

// Members of records by their names.
struct ReflectionUtils {
  template <class V, class T>
  static std::optional<V> GetModeFieldlValue(const std::string& FieldName, const T& obj) {
    if (const V* field = FieldOf<V>(const_cast<T&>(obj), FieldName)) return *field;
    LogError(ReflectionUtils(), "{0} has no such field {1}", NameOf(typeid(T)), FieldName);
    return {};
  }
  template <class V, class T>
  static void SetModelValue(const std::string& FieldName, const V& value, T& obj) {
    if (V* field = FieldOf<V>(obj, FieldName)) return void(*field = value);
    LogError(ReflectionUtils(), "SetModelValue {0} has no such field {1}", NameOf(typeid(T)), FieldName);
  }
};

struct CollectionsUtils {
  template <class K, class V>
  static std::map<K, V>& MergetDictionary(std::map<K, V>& toDic, const std::map<K, V>& dic) {
    toDic.insert(dic.begin(), dic.end());  // what is there already stays
    return toDic;
  }
};
