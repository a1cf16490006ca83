import type { MarkMotion } from '../../../contracts/host/desktopMount.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import { captureError } from '../../platform/errorReports.ts';
import { canvasStyle } from '../../platform/mascot/canvasStyle.ts';
import { themeInk } from '../../platform/mascot/design/colors.ts';
import type { PanelParts } from './panelParts.ts';
import '../../platform/mascot/mascot.css';

const MARK_SIDE = 48;
/** Enough for so small a mark, which may move for many minutes while the user does something else. */
const FRAME_RATE = 15;

/** Lets the mark move while its Bot works. At rest it is a picture, which costs nothing. */
export function createMarkMotion({
  panel,
  'mark-motion': place,
}: Pick<PanelParts, 'panel' | 'mark-motion'>): (motion: MarkMotion | null) => void {
  let wanted: MarkMotion | null = null;
  let stop = () => {};
  const begin = async (motion: MarkMotion) => {
    const { createMascotEngine } = await import('../../platform/mascot/engine/engine.ts');
    if (wanted !== motion) return;
    const canvas = document.createElement('span');
    canvas.className = 'tamb-mascot__canvas';
    Object.assign(canvas.style, canvasStyle);
    place.replaceChildren(canvas);
    panel.dataset.motion = 'true';
    stop = createMascotEngine({
      id: 'panel-mark',
      body: motion.shape,
      appearance: { ink: themeInk(motion.color), cutout: false },
      size: MARK_SIDE,
      state: motion.state,
      maxFrameRate: FRAME_RATE,
    }).attach({ host: place, canvas });
  };
  return (motion) => {
    if (structuralEquals(motion, wanted)) return;
    wanted = motion;
    stop();
    stop = () => {};
    if (motion) begin(motion).catch((error: unknown) => captureError(error, { area: 'desktop-panel' }));
    else delete panel.dataset.motion;
  };
}
