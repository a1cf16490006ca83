import { defaultZoom } from './design/space.ts';
import type { MascotOptions } from './model.ts';

type Required = 'id' | 'body' | 'appearance' | 'size';

/** What a caller may give; whatever is absent takes its default. */
export type MascotOptionsInput = Pick<MascotOptions, Required> & {
  [Field in Exclude<keyof MascotOptions, Required>]?: MascotOptions[Field] | undefined;
};

export const completeOptions = (given: MascotOptionsInput): MascotOptions => ({
  id: given.id,
  body: given.body,
  appearance: given.appearance,
  state: given.state ?? 'idle',
  clip: given.clip ?? null,
  morph: given.morph ?? null,
  size: given.size,
  fill: given.fill ?? defaultZoom,
  resolution: given.resolution ?? 1,
  maxFrameRate: given.maxFrameRate ?? 60,
  isPlaying: given.isPlaying ?? true,
  isEmphasized: given.isEmphasized ?? false,
  isFollowingPointer: given.isFollowingPointer ?? false,
  isStatic: given.isStatic ?? false,
  isProof: given.isProof ?? false,
});
