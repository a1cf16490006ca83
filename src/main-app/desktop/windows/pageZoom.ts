import type { AppWindow } from '../../../desktop-runtime/contract/windows.ts';
import { clamp } from '../../../foundation/clamp.ts';
import type { ZoomDirection } from './keyChords.ts';

const ZOOM_STEP = 0.1;
const ZOOM_RANGE = { least: 0.5, most: 2 };

export function zoomPage(page: AppWindow['page'], direction: ZoomDirection): void {
  const change = direction === 'in' ? ZOOM_STEP : -ZOOM_STEP;
  const wanted = direction === 'reset' ? 1 : page.zoom + change;
  page.setZoom(Math.round(clamp(wanted, ZOOM_RANGE.least, ZOOM_RANGE.most) * 100) / 100);
}
