import type { SendMessageEntry, TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { addressesInText } from '../../../foundation/model/links/addressesInText.ts';
import { extractCloudAgentLinkId } from '../../../foundation/model/links/referenceLinks.ts';
import type { CloudAgentLaunch } from '../../client/cloud-agents/codingAgentRows.ts';
import { entryTextOf, entryTimestampOf, isCloudAgentLaunch } from '../rows/entryTraits.ts';

const textOf = (value: unknown) => (typeof value === 'string' ? value : '');

/** The run that an entry has started. */
export const launchOf = (entry: SendMessageEntry): CloudAgentLaunch => ({
  bcId: textOf(entry.message.bcId),
  title: textOf(entry.message.title),
  launchedAtMs: entryTimestampOf(entry),
});

/** Null for an entry that starts none. */
export function launchIn(entry: TranscriptEntry): CloudAgentLaunch | null {
  if (entry.kind === 'send-message' && isCloudAgentLaunch(entry)) return launchOf(entry);
  if (entry.kind !== 'event' || entry.event.type !== 'cloud-agent-launched') return null;
  const { bcId, title } = entry.event;
  return { bcId: textOf(bcId), title: textOf(title), launchedAtMs: entryTimestampOf(entry) };
}

function linkedRunIn(entry: TranscriptEntry): string {
  for (const link of addressesInText(entryTextOf(entry) ?? '')) {
    const bcId = extractCloudAgentLinkId(link);
    if (bcId) return bcId;
  }
  return '';
}

const idsByEntries = { launched: new WeakMap<object, string[]>(), linked: new WeakMap<object, string[]>() };

/** The runs of a chat, in the order in which they first appear. */
export function cloudAgentRunIdsOf(entries: readonly TranscriptEntry[], countsLinks: boolean): string[] {
  const known = idsByEntries[countsLinks ? 'linked' : 'launched'];
  const found =
    known.get(entries) ??
    [
      ...new Set(entries.map((entry) => launchIn(entry)?.bcId ?? (countsLinks ? linkedRunIn(entry) : ''))),
    ].filter((bcId) => bcId !== '');
  known.set(entries, found);
  return found;
}
