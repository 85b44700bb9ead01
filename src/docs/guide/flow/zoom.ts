/**
 * Bounds for the zoom in percent; the clamp turns 210 into 200.
 */
export const flowZoomMin = 80;
export const flowZoomMax = 200;
export const flowZoomStep = 20;

export const clampFlowZoom = (percent: number): number =>
  Math.min(flowZoomMax, Math.max(flowZoomMin, percent));
