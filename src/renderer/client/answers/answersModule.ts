import type { ClientModule } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import type { RootPorts } from '../rootPorts.ts';
import { createLocalAnswersStore, type LocalAnswersStore } from './localAnswers.ts';

export interface AnswersMembers {
  localAnswers: LocalAnswersStore;
}

export function createAnswersModule(): ClientModule<AnswersMembers, RootPorts> {
  const localAnswers = createLocalAnswersStore();
  const entriesFeed: RootPorts['entriesFeed'] = {
    onBaseline: ({ agentId, entries }) => localAnswers.pruneForAgent(agentId, entries),
    onUpdated: ({ agentId, after }) => localAnswers.pruneForAgent(agentId, [after]),
    onFetched: ({ agentId, entries }) => localAnswers.pruneForAgent(agentId, entries),
    onCleared: localAnswers.clearForAgent,
  };
  return { members: { localAnswers }, ports: { entriesFeed }, lifecycle: combineLifecycles(localAnswers) };
}
