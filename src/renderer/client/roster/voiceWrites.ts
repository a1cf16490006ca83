import type { VoiceSettings } from '../../../foundation/model/bots/voiceSettings.ts';
import { createKeyedTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import { type AgentRow, changeRow, fieldsOf, isServerHosted, VOICE_FIELDS } from './agentRow.ts';
import type { RosterContext, RowLayer } from './rosterContext.ts';
import { reportWriteFailure } from './writeFailures.ts';

export interface VoiceWrites {
  setAgentVoice(id: string, voice: VoiceSettings): Promise<void>;
}

export interface Voices {
  writes: VoiceWrites;
  layer: RowLayer;
  /** Copies to the server, once for each Bot, a voice that only the box has. */
  promote(box: ReadonlyMap<string, AgentRow>, server: ReadonlyMap<string, AgentRow>): void;
}

interface VoicePatch {
  voice: VoiceSettings;
  /** The row's `updatedAt` when the change had been stored. What came before may be news of an earlier change. */
  storedAtRow: number | null;
}

const isShownBy = (row: AgentRow, { voice }: VoicePatch) =>
  VOICE_FIELDS.every((field) => voice[field] === undefined || voice[field] === (row[field] ?? null));

export function createVoices(context: RosterContext): Voices {
  const { source, desktop, publish } = context;
  /** Changes of each Bot's voice, in the order in which they were made. */
  const patches = new Map<string, readonly VoicePatch[]>();
  const promoted = new Set<string>();
  const turns = createKeyedTaskQueue();
  const changedAt = (id: string) => context.changedAt(id, 'voiceId');
  /** Another device may have changed the voice again, before the news of this change could come. */
  const isOver = (row: AgentRow, patch: VoicePatch) =>
    patch.storedAtRow !== null && (isShownBy(row, patch) || changedAt(row.id) > patch.storedAtRow);
  const put = (id: string, left: readonly VoicePatch[]) =>
    left.length > 0 ? patches.set(id, left) : patches.delete(id);

  const sendToServer = async (id: string, voice: VoiceSettings) => {
    await desktop.setOrvoBotAgentVoice({ agentId: id, ...voice });
    context.refreshServerRoster();
  };

  /**
   * Gives the time at which the box changed the Bot, since the next news of the Bot may still be of an earlier change.
   */
  const sendToBox = async (id: string, { voiceId, ...others }: VoiceSettings) => {
    const change = { id, ...others, ...(voiceId !== undefined && { voiceId: voiceId ?? '' }) };
    const row = await source.setAgentVoice(change);
    return Number(row?.updatedAt ?? 0);
  };

  return {
    writes: {
      async setAgentVoice(id, voice) {
        const patch: VoicePatch = { voice, storedAtRow: null };
        put(id, [...(patches.get(id) ?? []), patch]);
        publish();
        try {
          const storedAt = await turns.run(id, async () => {
            if (context.scope.aborted) return;
            return isServerHosted(context.rowOf(id)) ? sendToServer(id, voice) : sendToBox(id, voice);
          });
          patch.storedAtRow = Math.max(changedAt(id), storedAt ?? 0);
        } catch (error) {
          put(id, patches.get(id)?.filter((other) => other !== patch) ?? []);
          throw error;
        } finally {
          publish();
        }
      },
    },
    layer(row) {
      const known = patches.get(row.id);
      if (!known) return row;
      // A source that shows a patch has been through the earlier ones too.
      const left = known.slice(known.findLastIndex((patch) => isOver(row, patch)) + 1);
      put(row.id, left);
      return left.reduce((patched, { voice }) => changeRow(patched, voice), row);
    },
    promote(box, server) {
      for (const [id, serverRow] of server) {
        const boxRow = box.get(id);
        if (!boxRow || promoted.has(id) || patches.has(id)) continue;
        if (boxRow.viewerIsOwner === false || serverRow.viewerIsOwner === false) continue;
        const lacking = VOICE_FIELDS.filter(
          (field) => boxRow[field] != null && serverRow[field] === undefined,
        );
        if (lacking.length === 0) continue;
        promoted.add(id);
        desktop
          .setOrvoBotAgentVoice({ agentId: id, ...fieldsOf(boxRow, lacking) })
          .catch((error: unknown) => {
            promoted.delete(id);
            reportWriteFailure(error);
          });
      }
    },
  };
}
