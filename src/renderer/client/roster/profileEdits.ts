import type { AgentRow } from './agentRow.ts';
import {
  applyProfilePatch,
  createProfileOverrides,
  type PatchVerdict,
  type ProfileFields,
  type ProfileOverrides,
  type ProfilePatch,
} from './profilePatches.ts';
import type { RosterContext, RowLayer } from './rosterContext.ts';
import { isTransportFailure } from './writeFailures.ts';

export interface EditOptions {
  /** `resend`: an edit that can't get through stays on the row, and is sent when the box is back. It still rejects. */
  whenUnreachable?: 'resend';
}

/** An edit shows at once; the answer to its write confirms it, or takes it back. */
export interface ProfileEdits {
  overrides: ProfileOverrides;
  layer: RowLayer;
  /** Returns the function that settles the edit. */
  show(id: string, pin: ProfileFields, namedBy: ProfilePatch['namedBy']): (verdict: PatchVerdict) => void;
  /** An edit of the user's. Answers with the row afterwards. */
  run(
    id: string,
    pin: ProfileFields,
    write: () => Promise<unknown>,
    options?: EditOptions,
  ): Promise<AgentRow | null>;
}

const rolledBack = new WeakSet<object>();

/** Whether this failure of a write has taken an edit off its row again. */
export const isProfileEditRolledBack = (error: unknown): boolean =>
  error instanceof Error && rolledBack.has(error);

export function createProfileEdits(context: RosterContext): ProfileEdits {
  const overrides = createProfileOverrides(context.clock);

  const show: ProfileEdits['show'] = (id, pin, namedBy) => {
    const listed = context.listedRow(id);
    const patches = listed && Object.keys(pin).length > 0 ? [overrides.add(listed, pin, namedBy)] : [];
    context.publish();
    return (verdict) => {
      overrides.settle(id, patches, verdict);
      context.publish();
    };
  };

  return {
    overrides,
    layer(row) {
      overrides.reconcile(row);
      return overrides.patchesOf(row.id)?.reduce(applyProfilePatch, row) ?? row;
    },
    show,
    async run(id, pin, write, { whenUnreachable } = {}) {
      const settle = show(id, pin, 'user');
      try {
        await write();
      } catch (error) {
        const isHeld = whenUnreachable === 'resend' && isTransportFailure(error);
        if (!isHeld && error instanceof Error) rolledBack.add(error);
        settle(isHeld ? 'hold' : 'rollback');
        throw error;
      }
      settle('confirm');
      return context.rowOf(id) ?? null;
    },
  };
}
