import {
  agentClientStatus,
  agentIdentity,
  agentLiveStatus,
  type ListedAgent,
} from '../../contracts/coordinator/agentStatus.ts';
import type { EntryPreview } from '../../foundation/model/previews/entryPreview.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';

/** What the host needs of the rows of a roster. Rows that only name a Bot are left out. */
export const listedAgentsOf = (rows: unknown): ListedAgent[] =>
  Array.isArray(rows) ? rows.filter(isUnknownRecord).flatMap((row) => listedAgentOf(row) ?? []) : [];

function listedAgentOf(row: Record<string, unknown>): ListedAgent | null {
  const named = agentIdentity.check({ isGroup: false, memberIds: [], ...row }, []);
  if (!named.ok) return null;
  const identity = named.value;
  if (row.harness === 'temporal') return { identity };
  const live = agentLiveStatus.check(row, []);
  const client = agentClientStatus.check(row, []);
  if (!live.ok || !client.ok) return { identity };
  const preview = agentClientStatus.check({ lastMessagePreviewSource: previewOf(row.lastEntry) }, []);
  return {
    identity,
    status: {
      agentId: identity.id,
      live: live.value,
      client: { ...(preview.ok && preview.value), ...client.value },
    },
  };
}

/** A row tells of its last entry in another form than the backend does. */
function previewOf(entry: unknown): ({ kind: EntryPreview['kind'] } & Record<string, unknown>) | null {
  if (!isUnknownRecord(entry)) return null;
  if (entry.kind === 'attachment') return { kinds: [], ...entry, kind: 'sent_attachments' };
  return { ...entry, kind: entry.kind === 'link' ? 'sent_link' : 'message_text' };
}
