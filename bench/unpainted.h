#pragma once
#include <SDL.h>

// These functions replace those of SDL, so that nothing is painted. What remains is the client's own work. On a phone,
// the GPU paints meanwhile; here, painting would take up to a hundred times as long as all the rest.
extern "C" {
int SDL_RenderCopy(SDL_Renderer*, SDL_Texture*, const SDL_Rect*, const SDL_Rect*) { return 0; }
int SDL_RenderCopyF(SDL_Renderer*, SDL_Texture*, const SDL_Rect*, const SDL_FRect*) { return 0; }
int SDL_RenderFillRect(SDL_Renderer*, const SDL_Rect*) { return 0; }
int SDL_RenderFillRectF(SDL_Renderer*, const SDL_FRect*) { return 0; }
int SDL_RenderGeometry(SDL_Renderer*, SDL_Texture*, const SDL_Vertex*, int, const int*, int) { return 0; }
}
