import { answerKeyOf } from '../../client/answers/answerKinds.ts';
import { useClient } from '../../client/useClient.tsx';
import {
  answerHandleOf,
  type OptionalAgentId,
  useLocalAnswer,
  useSessionScopedKey,
} from './useLocalAnswer.ts';

export interface TravelDetailPlace {
  agentId: OptionalAgentId;
  family: string;
  /** Key of the item whose details are open. */
  shownKey: string;
}

export function useTravelDetailAsk({ agentId, family, shownKey }: TravelDetailPlace) {
  const { localAnswers } = useClient();
  const familyKey = useSessionScopedKey(agentId, family);
  const handleOf = (key: string) =>
    answerHandleOf(localAnswers, 'travel-detail-ask', agentId, answerKeyOf(familyKey, key));
  return {
    shown: useLocalAnswer('travel-detail-ask', agentId, answerKeyOf(familyKey, shownKey)).value,
    peek: (key: string) => handleOf(key).peek(),
    record: (key: string, answer: string) => handleOf(key).record(answer),
    clear: (key: string) => handleOf(key).clear(),
  };
}
