import type { UpdateState } from '../../contracts/host/updateStatus.ts';

export type PillMode =
  | { type: 'hidden' }
  | { type: 'progress'; state: Extract<UpdateState, { type: 'downloading' | 'staging' }> }
  | { type: 'ready'; version: string }
  | { type: 'move-required'; version: string; canMove: boolean };

/** Hidden while the Bots' computer is built anew: then that alone is told. */
export function appUpdateProgressOf(
  state: UpdateState | undefined,
  { isRebuilding }: { isRebuilding: boolean },
): PillMode {
  if (isRebuilding) return { type: 'hidden' };
  switch (state?.type) {
    case 'downloading':
    case 'staging':
      return { type: 'progress', state };
    case 'ready':
      return { type: 'ready', version: state.version };
    case 'move-required':
      return { type: 'move-required', version: state.version, canMove: state.canMove };
    default:
      return { type: 'hidden' };
  }
}
