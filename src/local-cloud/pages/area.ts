import type { CloudArea, CloudParts } from '../parts.ts';
import { canvasMethods } from './canvasMethods.ts';
import { canvasScript } from './canvasScript.ts';

/** Canvases of the Bots. */
export const canvasArea = (parts: CloudParts): CloudArea => ({
  methods: canvasMethods(parts),
  gates: {
    orvo_bot_library_pages: true,
    tamb_canvas_connector_buttons: true,
    tamb_canvas_routine_buttons: true,
    tamb_page_stage: true,
  },
  scripts: { Pages: { canvas: canvasScript } },
});
