import type { MascotAppearance, PaintedPath } from '../model.ts';
import { loopPath } from '../svg/numbers.ts';
import type { StemShape } from './stemSilhouette.ts';

const colors = { side: '#3fa266', tip: '#7cc396' };

/** The stem's paths in its own green; on a cut-out everything has the one ink. */
export function stemPaint({ side, tip }: StemShape, { ink, cutout }: MascotAppearance): PaintedPath[] {
  const pathOf = (loops: StemShape['side']) => loops.map(loopPath).join('');
  return [
    { d: pathOf(side), fill: cutout ? ink : colors.side },
    { d: pathOf(tip), fill: cutout ? ink : colors.tip },
  ].filter(({ d }) => d !== '');
}
