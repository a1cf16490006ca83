/**
 * One slot's card: the user ticks, the card carries over, and only then is the Bot told.
 * Its state lies in the local answers, so it outlives the row, which unmounts when it scrolls away.
 */
import {
  currentStepOf,
  isSetupReadOnly,
  type SetupChipKind,
  type SetupSlot,
  setupChipId,
  type TeamSharedSetup,
} from '../../../card-formats/teamSharedSetup.ts';
import { answerEntry, outcomeOfCall } from '../../chat/answers/answerEntry.ts';
import { useLocalAnswer } from '../../chat/answers/useLocalAnswer.ts';
import { useTranscriptInteractions } from '../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import type { SetupCardDraft } from '../../client/answers/answerKinds.ts';
import { canManageBot } from '../../client/team/teamBotRules.ts';
import { useClient } from '../../client/useClient.tsx';
import { captureError } from '../../platform/errorReports.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { text } from './messages.ts';

export interface SlotPlace {
  entryId: string;
  kind: SetupChipKind;
  /** The setup as the user sees it, and the card's step of it. */
  setup: TeamSharedSetup;
  slot: SetupSlot;
}

export type SlotCard = ReturnType<typeof useSlotCard>;

export function useSlotCard(place: SlotPlace) {
  const say = useTranslate();
  const { localAnswers, source, transcript, accountScope, roster } = useClient();
  const { agentId, sessionId, isReadOnly: isTranscriptReadOnly, holdEntry } = useTranscriptInteractions();
  const chipId = setupChipId(place.entryId, place.kind);
  const stored = useLocalAnswer('setup-card', agentId, chipId);
  const flight = useLocalAnswer('answer-running', agentId, chipId).value;
  const draft = stored.value ?? {};
  const isCurrent = currentStepOf(place.setup)?.kind === place.kind;
  // Whatever a teammate's Bot proposes, the viewer's secrets and memories aren't offered to it.
  const mayManage = useStoreSelector(roster.snapshots, ({ agentsById }) =>
    canManageBot(agentsById.get(agentId) ?? {}),
  );
  const isReadOnly = isTranscriptReadOnly || !mayManage || isSetupReadOnly(place.setup);
  const isBusy = draft.isRunning === true || flight?.kind === 'sending';

  const account = accountScope();
  const isSameAccount = () => !account.aborted;
  const change = (fields: SetupCardDraft) => {
    if (isSameAccount()) stored.record({ ...stored.peek(), ...fields });
  };

  /** Tells the Bot if it waits on this slot. Otherwise there is only the card to fold. */
  async function finish(value: string): Promise<void> {
    const fold = () => change({ isExpanded: false, ticks: new Map(), problems: [] });
    if (!isCurrent || isReadOnly || !isSameAccount()) return fold();
    const key = { agentId, entryId: chipId };
    const outcome = await answerEntry(
      {
        answers: localAnswers,
        key,
        target: sessionId ? { ...key, sessionId } : key,
        reread: () => transcript.rereadEntry(agentId, place.entryId, { sessionId }),
        shown: undefined,
        currentEntry: () => undefined,
        isSameAccount,
        tellTooLate() {},
        report: (error, area) => captureError(error, { area }),
      },
      {
        area: 'team-carry-over',
        given: 'widget',
        choiceOf: String,
        decide: (): { kind: 'answered'; value: string } => ({ kind: 'answered', value }),
        send: (sent, target) => outcomeOfCall(source.respondToWidget({ ...target, value }), sent),
      },
      value,
    );
    // Until then the ticks stay, or what was unticked would be proposed again.
    if (outcome?.kind === 'landed') fold();
  }

  return {
    ...place,
    agentId,
    draft,
    isCurrent,
    isReadOnly,
    isBusy,
    isLocked: isReadOnly || isBusy,
    isExpanded: isCurrent || draft.isExpanded === true,
    problems: [
      ...(draft.problems ?? []),
      ...(isCurrent && flight?.kind === 'failed' ? [say(text.notTold)] : []),
    ],
    change,
    finish,
    setExpanded(isExpanded: boolean) {
      holdEntry?.(chipId, 'always');
      change({ isExpanded });
    },
    isTicked: (key: string, byDefault: boolean) => draft.ticks?.get(key) ?? byDefault,
    tick(keys: readonly string[], isTicked: boolean) {
      change({
        ticks: new Map([...(stored.peek()?.ticks ?? []), ...keys.map((key) => [key, isTicked] as const)]),
      });
    },
    /** Resends an answer that didn't arrive. False when there is none. */
    retry(): boolean {
      if (flight?.kind !== 'failed' || flight.choice === undefined) return false;
      void finish(flight.choice);
      return true;
    },
    /** Runs one task at a time. If it throws, the ticks stay as they are. */
    async run(area: string, work: () => Promise<void>): Promise<void> {
      if (isReadOnly || isBusy || stored.peek()?.isRunning) return;
      change({ isRunning: true, problems: [] });
      try {
        await work();
      } catch (error) {
        captureError(error, { area });
        change({ problems: [say(text.notApplied)] });
      } finally {
        change({ isRunning: false });
      }
    },
  };
}
