import type { Clock } from '../../../../foundation/clock.ts';
import { agentDisplayName } from '../../../../foundation/model/bots/agentDisplayName.ts';
import type { Stop } from '../../../../foundation/ports/listeners.ts';
import { texts } from '../../../platform/messages/activeCatalog.ts';
import type { AlertStore } from '../../notices/alert.ts';
import type { NoticesMembers } from '../../notices/noticesModule.ts';
import { offerLostWords } from '../../notices/offerLostWords.ts';
import type { RosterStore } from '../../roster/rosterStore.ts';
import type { SelectionStore } from '../../selection/selection.ts';
import type { DraftsStore } from './draftsStore.ts';
import { text } from './messages.ts';
import { composerPlaceOf, slotKeyOf } from './slotKeys.ts';

/** A Bot that has gone may refuse a prompt this long before the list tells of it. */
const LATE_LIST_MS = 60_000;

interface StrandedWordsDeps {
  clock: Clock;
  alert: Pick<AlertStore, 'alertWhenFree'>;
  accessLossNotice: NoticesMembers['accessLossNotice'];
  drafts: Pick<DraftsStore, 'snapshotsFor'>;
  roster: Pick<RosterStore, 'observeEntries' | 'snapshots' | 'agentNow' | 'isDeletedHere'>;
  selection: Pick<SelectionStore, 'readCurrentAgentId' | 'readCurrentSessionId'>;
}

export interface StrandedWords {
  /** For a prompt that was refused. Nothing happens if its Bot, and so its chat, is still there. */
  offer(prompt: { agentId: string; words: string }): void;
  /** The Bots of the last team leave the list, and come back with their team. */
  noteTeamChanged(): void;
  reset(): void;
  dispose: Stop;
}

/**
 * A Bot may be deleted elsewhere, or no longer shared, while the user writes to it. Nothing leads to its chat then, so
 * they can take their words along. The question also keeps what they go on typing out of the next chat. A user who has
 * written nothing is told why another chat has opened, unless the Bot was their own.
 */
export function createStrandedWords(deps: StrandedWordsDeps): StrandedWords {
  const { clock, alert, accessLossNotice, drafts, roster, selection } = deps;
  /** What the Bots and group chats that have gone were called. */
  const departed = new Map<string, { name: string; isGroup: boolean }>();
  let isChangingTeam = false;
  /** What was written to Bots that may have gone. */
  const written: { agentId: string; words: string; atMs: number }[] = [];

  function isTaken(agentId: string): boolean {
    const { hasCompleteRoster, hasSettledSources } = roster.snapshots.get();
    // A Bot that a source hasn't told of yet isn't gone.
    if (!hasCompleteRoster || !hasSettledSources || roster.agentNow(agentId)) return false;
    return !roster.isDeletedHere(agentId);
  }
  function offerWhatIsStranded(): void {
    const { say } = texts.get();
    for (const prompt of written.splice(0)) {
      const { agentId, words, atMs } = prompt;
      if (!isTaken(agentId)) {
        const staysThere = roster.agentNow(agentId) && clock.monotonicNow() - atMs > LATE_LIST_MS;
        if (!staysThere) written.push(prompt);
        continue;
      }
      const { name, isGroup } = departed.get(agentId) ?? {};
      const title = name ? say(isGroup ? text.groupGone : text.botGone, { name }) : say(text.unnamedBotGone);
      offerLostWords(alert, { title, description: say(text.notSent), words });
    }
  }
  function offer({ agentId, words }: { agentId: string; words: string }): void {
    const isKnown = written.some((prompt) => prompt.agentId === agentId && prompt.words === words);
    if (words.trim() === '' || isKnown) return;
    written.push({ agentId, words, atMs: clock.monotonicNow() });
    offerWhatIsStranded();
  }

  const stopWaiting = roster.snapshots.subscribe(offerWhatIsStranded);
  const stopObserving = roster.observeEntries({
    onRowsAccepted({ previous, next }) {
      const nextIds = new Set(next.map(({ id }) => id));
      const gone = previous.filter(({ id }) => !nextIds.has(id));
      for (const row of gone) {
        const { name } = agentDisplayName(row, previous, texts.get());
        departed.set(row.id, { name, isGroup: row.isGroup });
      }
      const open = selection.readCurrentAgentId();
      const isOtherTeam = isChangingTeam;
      isChangingTeam &&= !roster.snapshots.get().hasSettledSources;
      const lost = gone.find(({ id }) => id === open);
      if (isOtherTeam || !lost) return;
      const slotKey = slotKeyOf(composerPlaceOf(lost.id, selection.readCurrentSessionId()));
      const words = drafts.snapshotsFor(slotKey).get().draft?.prompt ?? '';
      if (words.trim() !== '') offer({ agentId: lost.id, words });
      else if (lost.viewerIsOwner === false && isTaken(lost.id))
        accessLossNotice.raise({
          agentName: departed.get(lost.id)?.name ?? null,
          what: lost.isGroup ? 'group' : 'access',
        });
    },
  });
  return {
    offer,
    noteTeamChanged() {
      isChangingTeam = true;
      written.length = 0;
    },
    reset() {
      departed.clear();
      isChangingTeam = false;
      written.length = 0;
    },
    dispose() {
      stopWaiting();
      stopObserving();
    },
  };
}
