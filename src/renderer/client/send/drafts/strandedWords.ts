import { botLabel } from '../../../../foundation/model/bots/agentDisplayName.ts';
import type { Stop } from '../../../../foundation/ports/listeners.ts';
import { writeClipboard } from '../../../platform/clipboard/writeClipboard.ts';
import { reportOutcome } from '../../../platform/errorReports.ts';
import { texts } from '../../../platform/messages/activeCatalog.ts';
import type { AlertStore } from '../../notices/alert.ts';
import type { RosterStore } from '../../roster/rosterStore.ts';
import type { SelectionStore } from '../../selection/selection.ts';
import type { DraftsStore } from './draftsStore.ts';
import { text } from './messages.ts';
import { composerPlaceOf, slotKeyOf } from './slotKeys.ts';

interface StrandedWordsDeps {
  alert: Pick<AlertStore, 'alertWhenFree'>;
  drafts: Pick<DraftsStore, 'snapshotsFor'>;
  roster: Pick<RosterStore, 'observeEntries' | 'snapshots' | 'agentNow' | 'isDeletedHere'>;
  selection: Pick<SelectionStore, 'readCurrentAgentId' | 'readCurrentSessionId'>;
}

export interface StrandedWords {
  /** For a prompt that was refused. Nothing happens if its Bot is still there, and so its chat. */
  offer(prompt: { agentId: string; words: string }): void;
  /** The Bots of the last team leave the list, and come back with their team. */
  noteTeamChanged(): void;
  reset(): void;
  dispose: Stop;
}

/**
 * A Bot may be deleted elsewhere, or no longer shared, while the user writes to it. Nothing leads to its chat then, so
 * they can take their words along. The question also keeps what they go on typing out of the next chat.
 */
export function createStrandedWords({ alert, drafts, roster, selection }: StrandedWordsDeps): StrandedWords {
  /** Of the Bots that have gone. */
  const names = new Map<string, string>();
  let isChangingTeam = false;

  function offer({ agentId, words }: { agentId: string; words: string }): void {
    const { hasCompleteRoster, hasSettledSources } = roster.snapshots.get();
    // A Bot that a source hasn't told of yet isn't gone.
    if (!hasCompleteRoster || !hasSettledSources || roster.agentNow(agentId)) return;
    if (words.trim() === '' || roster.isDeletedHere(agentId)) return;
    const { say } = texts.get();
    const name = names.get(agentId);
    const asked = alert.alertWhenFree({
      kind: 'confirm',
      title: name ? say(text.botGone, { name }) : say(text.unnamedBotGone),
      description: say(text.notSent),
      confirmLabel: say(text.copyText),
      cancelLabel: say(text.close),
      initialFocus: 'surface',
      closeOnOutsidePress: false,
      perform: () =>
        writeClipboard(words).then(
          () => null,
          () => say(text.copyFailed),
        ),
    });
    reportOutcome('stranded-words', asked);
  }

  const dispose = roster.observeEntries({
    onRowsAccepted({ previous, next }) {
      const nextIds = new Set(next.map(({ id }) => id));
      const gone = previous.filter(({ id }) => !nextIds.has(id));
      for (const row of gone) names.set(row.id, botLabel(row, texts.get()));
      const open = selection.readCurrentAgentId();
      const isOtherTeam = isChangingTeam;
      isChangingTeam &&= !roster.snapshots.get().hasSettledSources;
      if (isOtherTeam || open === null || !gone.some(({ id }) => id === open)) return;
      const slotKey = slotKeyOf(composerPlaceOf(open, selection.readCurrentSessionId()));
      offer({ agentId: open, words: drafts.snapshotsFor(slotKey).get().draft?.prompt ?? '' });
    },
  });
  return {
    offer,
    noteTeamChanged() {
      isChangingTeam = true;
    },
    reset() {
      names.clear();
      isChangingTeam = false;
    },
    dispose,
  };
}
