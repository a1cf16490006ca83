/** A Bot's request runs once at most, and only when it arrives live in the conversation that its user looks at. */
import type { SendMessagePayload, TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { type AppLink, parseDeepLinkUrl } from '../../../foundation/deeplink/appLinks.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import type { AgentRow } from '../roster/agentRow.ts';
import type { RosterStore } from '../roster/rosterStore.ts';
import type { TranscriptStore } from '../transcript/transcriptStore.ts';
import type { ActionOutcome, GateStop, InAppOutcome, InAppRequest } from './outcomes.ts';

export interface InAppWatcherDeps {
  transcript: Pick<TranscriptStore, 'observeEntriesFeed'>;
  selection: { readCurrentAgentId(): string | null; readCurrentSessionId(): string };
  roster: Pick<RosterStore, 'agentNow'>;
  isEnabled(): boolean;
  isDocumentVisible(): boolean;
  onOutcome?(outcome: InAppOutcome, entryId: string): void;
  onError?(error: unknown): void;
}

interface Appended {
  agentId: string;
  sessionId: string;
  entry: TranscriptEntry;
  arrival?: 'live';
}

const keyOf = ({ agentId, sessionId, entry }: Appended) => JSON.stringify([agentId, sessionId, entry.id]);

/** A thread belongs to whoever has the session that it was begun in. */
function isViewersSession(agent: AgentRow, sessionId: string): boolean {
  const root = sessionId.replace(/(?:^|\/)task:.*$/, '');
  // The default session is the owner's.
  return root === '' ? agent.viewerIsOwner !== false : root === agent.viewerSessionId;
}

/** Null lets the request run. */
function gateInAppRequest(
  deps: InAppWatcherDeps,
  handled: ReadonlySet<string>,
  appended: Appended,
): GateStop | null {
  const { agentId, sessionId, entry } = appended;
  const { selection } = deps;
  if (!deps.isEnabled()) return 'disabled';
  if (handled.has(keyOf(appended))) return 'repeat';
  if (agentId !== selection.readCurrentAgentId() || sessionId !== selection.readCurrentSessionId())
    return 'not-selected';
  if ('wake' in entry) return 'wake';
  const agent = deps.roster.agentNow(agentId);
  if (!agent || agent.isGroup) return 'group';
  if (!isViewersSession(agent, sessionId)) return 'other-viewer';
  if (!deps.isDocumentVisible()) return 'hidden';
  return appended.arrival === 'live' ? null : 'stale';
}

function createWatcher<Request>(
  deps: InAppWatcherDeps,
  requestOf: (message: SendMessagePayload) => Request | null,
  run: (request: Request, agentId: string, remember: () => void) => Promise<InAppOutcome>,
) {
  const handled = new Set<string>();
  const stop = deps.transcript.observeEntriesFeed({
    onAppended(appended) {
      const { entry, agentId } = appended;
      const request =
        entry.kind === 'send-message' && entry.message.type === 'text' ? requestOf(entry.message) : null;
      if (request === null) return;
      const tell = (outcome: InAppOutcome) => deps.onOutcome?.(outcome, entry.id);
      const stopped = gateInAppRequest(deps, handled, appended);
      if (stopped) return tell(stopped);
      run(request, agentId, () => handled.add(keyOf(appended))).then(tell, (error: unknown) => {
        deps.onError?.(error);
        tell('failed');
      });
    },
  });
  return {
    dispose() {
      stop();
      handled.clear();
    },
  };
}

function actOf({ act }: SendMessagePayload): InAppRequest | null {
  if (!isUnknownRecord(act) || typeof act.id !== 'string') return null;
  if (act.value == null) return { id: act.id };
  return typeof act.value === 'string' ? { id: act.id, value: act.value } : null;
}

export const createActInAppWatcher = (
  deps: InAppWatcherDeps & { execute(request: InAppRequest, agentId: string): Promise<ActionOutcome> },
) =>
  createWatcher(deps, actOf, async (request, agentId, remember) => {
    remember();
    return deps.execute(request, agentId);
  });

export const createOpenInAppWatcher = (deps: InAppWatcherDeps & { open(link: AppLink): void }) =>
  createWatcher(
    deps,
    ({ open }) => (isUnknownRecord(open) ? parseDeepLinkUrl(open.url) : null),
    async (read, _, remember) => {
      if (!read.ok || read.parsed.link.route !== 'settings') return 'invalid';
      remember();
      deps.open(read.parsed.link);
      return 'opened';
    },
  );
