import { botColors, botInks } from '../design/colors.ts';
import { pictureDocument } from '../engine/picture.ts';
import { MascotScene } from '../engine/scene.ts';
import type { BodyKey } from '../model.ts';
import { completeOptions } from '../options.ts';
import type { Sheet, SheetCell } from '../sheet.ts';
import { svgText } from '../svg/element.ts';
import type { PokeKind } from './pokes.ts';

const size = 66;
let count = 0;

interface Strip {
  label: string;
  body: BodyKey;
  state?: string;
  /** Seconds between two pictures. */
  every: number;
  /** Seconds before the first picture. */
  from?: number;
  pokes?: readonly PokeKind[];
  nextBody?: BodyKey;
  nextState?: string;
}

function strip({
  label,
  body,
  state = 'idle',
  every,
  from = 0,
  pokes = [],
  nextBody,
  nextState,
}: Strip): SheetCell[] {
  const color = botColors[count % botColors.length] ?? 'purple';
  const appearance = { ink: botInks[color].dark, cutout: false };
  const options = completeOptions({ id: 'strip', body, appearance, state, size });
  const scene = new MascotScene(options, { seed: 5 });
  const pass = (seconds: number) => {
    for (let time = 0; time < seconds - 1e-6; time += 1 / 60) scene.advance(1 / 60);
  };
  pass(from);
  for (const poke of pokes) scene.poke(poke);
  if (nextBody ?? nextState) {
    scene.update({ ...options, body: nextBody ?? body, state: nextState ?? state }, false);
  }
  return Array.from({ length: 14 }, (_, index) => {
    if (index > 0) pass(every);
    count += 1;
    const drawing = pictureDocument(scene.picture(), appearance, `strip${count}`, size * 1.6);
    return {
      label: index === 0 ? label : `${(index * every).toFixed(2)}`,
      svg: svgText(drawing).replace('<svg', `<svg x="${50 - size * 0.8}" y="${50 - size * 0.8}"`),
    };
  });
}

/** States, pokes and changes as strips of film. */
export const sheet: Sheet = {
  columns: 14,
  cells: () =>
    [
      { label: 'idle', body: 'flower', every: 0.5 } as const,
      { label: 'idle ball', body: 'blob', every: 0.5, from: 7 } as const,
      { label: 'waking', body: 'dome', state: 'waking', every: 0.25 } as const,
      { label: 'thinking', body: 'hex', state: 'thinking', every: 0.45 } as const,
      { label: 'working', body: 'cloud', state: 'working', every: 0.3 } as const,
      { label: 'excited', body: 'star', state: 'excited', every: 0.12 } as const,
      { label: 'happy', body: 'flower', state: 'happy', every: 0.25 } as const,
      { label: 'celebrate', body: 'pebble', state: 'celebrate', every: 0.16 } as const,
      { label: 'sleeping', body: 'egg', state: 'sleeping', every: 0.6 } as const,
      { label: 'spin', body: 'heart', every: 0.07, from: 0.4, pokes: ['spin'] } as const,
      { label: 'nod', body: 'squircle', every: 0.05, from: 0.4, pokes: ['nod'] } as const,
      { label: 'bounce', body: 'blob', every: 0.06, from: 0.4, pokes: ['bounce'] } as const,
      {
        label: 'wakes up',
        body: 'flower',
        state: 'sleeping',
        nextState: 'happy',
        every: 0.04,
        from: 0.5,
      } as const,
      { label: 'to orbit', body: 'star', nextState: 'orbit', every: 0.045, from: 0.4 } as const,
      {
        label: 'from pencil',
        body: 'blob',
        state: 'pencil',
        nextState: 'idle',
        every: 0.045,
        from: 1,
      } as const,
      {
        label: 'orbit, dots',
        body: 'blob',
        state: 'orbit',
        nextState: 'dots',
        every: 0.045,
        from: 1,
      } as const,
      { label: 'star, cloud', body: 'star', nextBody: 'cloud', every: 0.035, from: 0.4 } as const,
    ].flatMap(strip),
};
