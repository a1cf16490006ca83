import { botColors, botInks } from '../design/colors.ts';
import { stillFrame } from '../engine/stillFrame.ts';
import { type ActivitySnapshot, type GlyphKind, glyphKinds } from '../model.ts';
import { composeMark } from '../morph/composite.ts';
import type { Sheet, SheetCell } from '../sheet.ts';
import { svgText } from '../svg/element.ts';
import { markDocument } from '../svg/markDocument.ts';
import { MascotStateTrack } from './stateTrack.ts';

let count = 0;

function cell(label: string, morph: ActivitySnapshot, color: number): SheetCell {
  const appearance = { ink: botInks[botColors[color % botColors.length] ?? 'purple'].dark, cutout: false };
  const frame = { ...stillFrame('flower'), eyes: morph.amount > 0.8 ? null : stillFrame('flower').eyes };
  const mark = composeMark({ frame, bodies: [{ body: 'flower', weight: 1 }], morph, appearance }, 160, 100);
  count += 1;
  const svg = svgText(markDocument(mark, appearance, `glyph${count}`, 160));
  return { label, svg: svg.replace('<svg', '<svg x="-30" y="-30"') };
}

function phases(kind: GlyphKind, color: number): SheetCell[] {
  const track = new MascotStateTrack();
  track.set(kind);
  track.settle();
  return Array.from({ length: 8 }, (_, phase) => {
    for (let step = 0; step < 4; step++) track.advance(0.07);
    return cell(`${kind} ${phase}`, { ...track.snapshot(), amount: 1 }, color);
  });
}

function melting(kind: GlyphKind, color: number): SheetCell[] {
  const track = new MascotStateTrack();
  track.set(kind);
  return Array.from({ length: 8 }, () => {
    track.advance(0.045);
    const snapshot = track.snapshot();
    return cell(`${kind} melts ${snapshot.amount.toFixed(2)}`, snapshot, color);
  });
}

/** Every glyph at eight phases, then a body that melts into some of them. */
export const sheet: Sheet = {
  columns: 8,
  cells: () => [
    ...glyphKinds.flatMap(phases),
    ...(['orbit', 'pencil', 'dots', 'bang'] as const).flatMap(melting),
  ],
};
