#pragma once

// What can be done with tiles. Below 200 the numbers are the server's, unless a province has its own.
enum class DecisionType : int {
  Guo = 0,  // passes
  Out = 1,
  Hu = 2,
  AGang = 3,  // a concealed kong
  MGang = 4,  // an open one
  Pung = 5,
  Eat = 6,
  ABu = 7,  // kongs, too, with a button of their own
  MBu = 8,
  Buhua = 9,
  AHBuhua = 10,
  ZhongTuSiXi = 11,
  Ting = 12,
  ZhongTuLiuLiuShun = 13,
  BaoJiao = 14,
  Meng = 15,
  Fa = 16,
  LaiZiAGang = 23,
  LaiZiMGang = 24,
  LaiZiPung = 25,
  LaiZiEat = 26,
  LaiZiABu = 27,
  LaiZiMBu = 28,
  HanBaoDou = 29,
  YouJin = 30,
  TingOut = 31,
  Ting_SX = 32,
  TianTingYingBao = 34,
  HaiDiLaoYue = 35,
  PungGhost = 39,
  GangGhost = 40,
  Zimo = 200,
  GengZhuang = 201,  // all have followed the banker's discard
  Hu_XL = 202,       // after these two the others may play on
  Hu_XZ = 203,
  Hu_SX = 204,  // the hand stays closed until the report
  // Wins before the first discard, which the server numbers from 1 on: `OpeningWin`.
  QueYiSe = 301,
  BanBanHu = 302,
  DaSiXi = 303,
  LiuLiuShun = 304,
  SanTong = 305,
  JieJieGao = 306,
  YiZhiHua = 307,
  JinTongYuNv = 308,
  JiangYiZhiHua = 309,
};
