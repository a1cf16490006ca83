import { type GlyphKind, glyphKinds } from '../model.ts';

export interface Activity {
  kind: GlyphKind;
  /** Seconds after which the face looks out for a moment, so that long work stays a Bot's work. */
  faceEvery?: number;
}

const faceEvery: Partial<Record<GlyphKind, number>> = { pencil: 9, radar: 9, gather: 11 };

/** What a mascot can melt into, by the name that a state or a caller asks with. */
export const activities: Readonly<Record<string, Activity>> = Object.fromEntries(
  glyphKinds.map((kind) => {
    const seconds = faceEvery[kind];
    return [kind, seconds === undefined ? { kind } : { kind, faceEvery: seconds }];
  }),
);

/** Seconds for which the face looks out. */
export const faceLength = 2.2;
