import { payloadRead } from '../../../foundation/validate/payload.ts';
import { type Checked, rpcArray, rpcObject } from '../../../foundation/validate/rpcValidator.ts';
import type { SliceHandle } from '../persistence/sliceRegistry.ts';
import { type AgentRow, fieldsOf } from './agentRow.ts';
import { IDENTITY_FIELDS } from './profilePatches.ts';
import type { RosterContext } from './rosterContext.ts';
import { parseRowFields } from './rosterRows.ts';
import type { RosterWrites } from './rosterWrites.ts';
import { reportWriteFailure } from './writeFailures.ts';

const SETTINGS = [...IDENTITY_FIELDS, 'isHiddenFromSidebar'] as const;

const fields = payloadRead('fields of a Bot', parseRowFields);
const storedChanges = rpcArray(rpcObject({ before: fields, wanted: fields }));

interface UnsentSettingsDeps {
  slice: SliceHandle;
  writes: RosterWrites;
  /** Whether it is this source that has to be told of the Bot. */
  isTheirs(row: AgentRow): boolean;
}

/**
 * Keeps what a sleeping box or an unreachable backend hasn't been told of its Bots when the window closes or the
 * account leaves. It is told once it lists them again, except of what was changed elsewhere meanwhile.
 */
export function createUnsentSettings(
  context: RosterContext,
  { slice, writes, isTheirs }: UnsentSettingsDeps,
) {
  let slot: string | null = null;
  /** What earlier windows have left. */
  let left: Checked<typeof storedChanges> = [];
  let isStored = false;

  /** A window that closed to the tray lives on. What it stored then is sent by now, and may have been changed back. */
  const forget = async () => {
    if (!isStored) return;
    isStored = false;
    await slice.clear(slot).catch(() => {});
  };
  const unsent = () => {
    const changes = new Map(left.map((change) => [change.wanted.id, change]));
    for (const row of context.shownRows().values()) {
      const listed = context.listedRow(row.id);
      const changed = SETTINGS.filter((field) => listed && row[field] !== listed[field]);
      if (!listed || changed.length === 0 || !isTheirs(row)) continue;
      const { before, wanted } = changes.get(row.id) ?? { before: null, wanted: null };
      // Until the source answers, the row comes from the last window, and may show what that one wanted.
      const known = changed.filter((field) => wanted?.[field] === undefined);
      changes.set(row.id, {
        before: { id: row.id, ...before, ...fieldsOf(listed, known) },
        wanted: { id: row.id, ...wanted, ...fieldsOf(row, changed) },
      });
    }
    return [...changes.values()];
  };

  return {
    async restore(accountSlot: string) {
      // A pop-out would send it beside the main window.
      if (context.desktop.popoutAgentId !== null) return;
      slot = accountSlot;
      const read = await slice.readOrAbsent(slot);
      isStored ||= read.kind !== 'absent';
      if (read.kind !== 'envelope') return;
      const checked = storedChanges.check(read.envelope.value, []);
      read.receipt.classify(checked.ok ? 'ok' : 'corrupt');
      if (checked.ok) left = checked.value;
    },
    async keep() {
      const changes = unsent();
      if (changes.length === 0) return forget();
      isStored = true;
      await slice.write(slot, changes).catch(() => {});
    },
    /** Called before the source's own rows show. The answer sends what they lack. */
    takeLeft() {
      const changes = left.length > 0 ? unsent() : [];
      left = [];
      return () => {
        for (const { before, wanted } of changes) {
          const row = context.rowOf(wanted.id);
          const due = SETTINGS.filter((field) => row && row[field] === before[field]);
          const { isHiddenFromSidebar: isHidden, ...profile } = fieldsOf(wanted, due);
          if (Object.keys(profile).length > 0)
            writes.updateAgent(wanted.id, profile, { whenUnreachable: 'resend' }).catch(reportWriteFailure);
          if (isHidden !== undefined)
            writes.setAgentHiddenFromSidebar(wanted.id, isHidden).catch(reportWriteFailure);
        }
        void forget();
      };
    },
  };
}
