import { parentOfSession } from '../../../foundation/model/bots/sessionIds.ts';
import type { ClientModule, ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import type { RootPorts } from '../rootPorts.ts';
import type { TranscriptStore } from '../transcript/transcriptStore.ts';
import { answerScopeOf } from './answerKinds.ts';
import { type UnsentAnswers, createUnsentAnswers } from './unsentAnswers.ts';
import { imageMarksKey } from './imageMarks.ts';
import { keepDraftEdits } from './keptEdits.ts';
import { createLocalAnswersStore, type LocalAnswersStore } from './localAnswers.ts';
import { createTypedForms, type TypedForms } from './typedForms.ts';

export interface AnswersMembers {
  localAnswers: LocalAnswersStore;
  unsentAnswers: UnsentAnswers;
  typedForms: TypedForms;
}

export function createAnswersModule({
  registry,
  clock,
  transcript,
}: Pick<ModuleDeps, 'registry' | 'clock'> & {
  transcript: Pick<TranscriptStore, 'findEntrySessionId'>;
}): ClientModule<AnswersMembers, RootPorts> {
  const localAnswers = createLocalAnswersStore();
  const draftEdits = keepDraftEdits({ localAnswers, registry, clock });
  const typedForms = createTypedForms(clock);
  const entriesFeed: RootPorts['entriesFeed'] = {
    onBaseline({ entries, ...thread }) {
      localAnswers.pruneForAgent(thread.agentId, entries);
      draftEdits.forgetSettled(thread, entries);
    },
    onUpdated({ after, ...thread }) {
      localAnswers.pruneForAgent(thread.agentId, [after]);
      draftEdits.forgetSettled(thread, [after]);
    },
    onFetched({ entries, ...thread }) {
      localAnswers.pruneForAgent(thread.agentId, entries);
      draftEdits.forgetSettled(thread, entries);
    },
    // What belongs to another conversation with the Bot stays. So does what belongs to none: its profile, and the marks
    // on its pictures.
    onCleared: (agentId, sessionId, entryIds) =>
      localAnswers.clearForAgent(agentId, (entryId, answers) => {
        if ('zell-follow' in answers) return false;
        if (entryId === imageMarksKey(agentId).entryId) return true;
        if (entryIds.has(entryId)) return false;
        // An entry that this window doesn't hold is mostly one of the main chat.
        const scope = answerScopeOf(entryId) ?? transcript.findEntrySessionId(agentId, entryId) ?? '';
        return parentOfSession(scope) !== sessionId;
      }),
  };
  return {
    members: {
      localAnswers,
      unsentAnswers: createUnsentAnswers(localAnswers, clock),
      typedForms,
    },
    ports: { entriesFeed, storeLastWrites: draftEdits.storeLastWrites },
    // The edits must have left their account before the answers are emptied.
    lifecycle: combineLifecycles(draftEdits, localAnswers, typedForms),
  };
}
