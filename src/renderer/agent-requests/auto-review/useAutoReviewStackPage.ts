import { useState } from 'react';
import { useAutoReviewAnswers } from '../../chat/answers/useAutoReviewAnswers.ts';
import { type OptionalAgentId, useLocalAnswer } from '../../chat/answers/useLocalAnswer.ts';

export interface AutoReviewStackPage<Member> {
  current: Member;
  index: number;
  /** Answers that were given here, by the id of their entry. */
  answers: ReadonlyMap<string, string>;
  pageTo: (entryId: string) => void;
}

/** Opens on the page that was chosen last, or else on the first request without an answer. */
export function useAutoReviewStackPage<Member extends { id: string }>(
  agentId: OptionalAgentId,
  members: readonly [Member, ...Member[]],
  isPending: (member: Member) => boolean = () => true,
): AutoReviewStackPage<Member> {
  const [host] = members;
  const entryIds = members.map(({ id }) => id);
  const answers = useAutoReviewAnswers({ agentId, entryIds });
  const remembered = useLocalAnswer('auto-review-stack-page', agentId, host.id);
  const firstOpen = members.find((member) => isPending(member) && !answers.has(member.id));
  const opening = entryIds.find((id) => id === remembered.value) ?? firstOpen?.id;
  // Kept, so that answering a request doesn't turn the page under the pointer.
  const [selectedId, select] = useState(opening);
  const current =
    members.find(({ id }) => id === selectedId) ?? members.find(({ id }) => id === opening) ?? host;
  return {
    current,
    index: members.indexOf(current),
    answers,
    pageTo(entryId) {
      select(entryId);
      remembered.record(entryId);
    },
  };
}
