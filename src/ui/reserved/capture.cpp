/*
 * Draws the camera anew before reading its target, so the picture shows the present moment and not
 * an earlier frame.
 */
#include "ui/reserved/capture.h"

#include "engine/draw/render_target.h"
#include "engine/draw/renderer.h"

using namespace engine;

std::string PhotoGrapher::CamCapture() {
  if (!camera_ || !camera_->target || !Renderer::IsOpen()) return {};
  Renderer::DrawCamera(*camera_);
  return WriteJpeg(Renderer::ReadPixels(camera_->target.get()));
}
