import { unreachable } from '../../../../../foundation/errors/unreachable.ts';
import type { GlyphClock, GlyphKind, GlyphPart } from '../../model.ts';
import { ball } from './ball.ts';
import { bang } from './bang.ts';
import { dock } from './dock.ts';
import { dots } from './dots.ts';
import { gather } from './gather.ts';
import type { Glyph } from './glyph.ts';
import { orbit } from './orbit.ts';
import { pencil } from './pencil.ts';
import { progress } from './progress.ts';
import { radar } from './radar.ts';
import { receive } from './receive.ts';
import { send } from './send.ts';
import { standby } from './standby.ts';
import { wave } from './wave.ts';

export const glyphs: Readonly<Record<GlyphKind, Glyph>> = {
  dots,
  orbit,
  radar,
  progress,
  gather,
  wave,
  send,
  receive,
  dock,
  ball,
  pencil,
  bang,
  standby,
};

export const glyphParts = (kind: GlyphKind, amount: number, clock: GlyphClock): GlyphPart[] =>
  Object.hasOwn(glyphs, kind) ? glyphs[kind].parts(amount, clock) : unreachable(kind as never);
