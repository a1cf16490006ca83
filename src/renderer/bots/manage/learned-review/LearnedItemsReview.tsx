import { useEffect, useId, useMemo, useRef } from 'react';
import type { ReviewItem } from '../../../../contracts/host/botReview.ts';
import type { ReviewDecision } from '../../../client/directory/botReview.ts';
import { useShowToast } from '../../../client/notices/Toasts.tsx';
import { shownValueOf } from '../../../client/reads/readView.tsx';
import { useKeyedStoreRead } from '../../../client/reads/useStoreRead.ts';
import type { PromptContent } from '../../../client/rich-text/promptDocument.ts';
import type { AgentRow } from '../../../client/roster/agentRow.ts';
import { useTeamMemberList } from '../../../client/team/useTeamMemberList.ts';
import { useClient } from '../../../client/useClient.tsx';
import { DecisionButton } from '../../../platform/app-kit/buttons/DecisionButton.tsx';
import { InfoPaneEmptyCopy } from '../../../platform/app-kit/info-pane/emptyStates.tsx';
import { InfoPaneSection } from '../../../platform/app-kit/info-pane/sections.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { formatRelativeTime } from '../../../platform/messages/relativeTime.ts';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { useNowMs } from '../../../platform/timing/useNowMs.ts';
import './learnedReview.css';
import { text } from './messages.ts';
import { changeText, ReviewCard } from './ReviewCard.tsx';
import { type ReviewGroup, reviewGroupsOf } from './reviewGroups.ts';
import { ReviewHistory } from './ReviewHistory.tsx';
import { buildReviewItemSeed } from './reviewSeed.ts';
import { useReviewOutcomes } from './useReviewOutcomes.ts';

const REVIEW_ITEMS = { name: 'bot-review-items', copy: text.failed };

/** What a team Bot wants to keep from its chats, and what has been decided. */
export function LearnedItemsReview({
  agent,
  seedDraft,
}: {
  agent: AgentRow;
  seedDraft(content: PromptContent): void;
}) {
  const texts = useTexts();
  const { say } = texts;
  const showToast = useShowToast();
  const headingId = useId();
  const nowMs = useNowMs();
  const { botReview, workflows } = useClient();
  const roster = useTeamMemberList(agent.teamId ?? null) ?? [];
  const { sent, decide } = useReviewOutcomes(agent.id);
  const store = useMemo(
    () => ({ snapshotsFor: botReview.itemsFor, refresh: botReview.refresh }),
    [botReview],
  );
  useEffect(() => store.refresh(agent.id), [store, agent.id]);
  const read = useKeyedStoreRead(REVIEW_ITEMS, agent.id, store).emptyAs([]);
  const queue = useRef<HTMLDivElement>(null);

  async function decideOn(items: readonly ReviewItem[], decision: ReviewDecision) {
    // The pressed button is about to go, and the focus would fall to the start of the window.
    queue.current?.focus({ preventScroll: true });
    const failures = await decide(items, decision);
    const count = failures.length;
    if (count > 0 && items.length > 1) showToast({ kind: 'error', text: say(text.groupFailed, { count }) });
    // The card that would say so has gone.
    else if (failures[0]?.isOvertaken) showToast({ kind: 'error', text: say(text.overtaken) });
    // An approved skill is the Bot's from now on.
    if (decision === 'approve') workflows.botSkills.refresh(agent.id);
  }
  function review({ itemId: id, summary, change }: ReviewItem) {
    const items = [{ id, label: summary || changeText(texts, change) }];
    seedDraft(buildReviewItemSeed(texts, say(text.seedLead), items, say(text.seedNudge)));
  }
  function sourceOf({ proposedByUserId }: ReviewItem) {
    const person = roster.find(({ userId }) => userId === proposedByUserId);
    if (!person) return say(text.fromSomebody);
    return person.isViewer ? say(text.fromYou) : say(text.fromPerson, { name: person.displayName });
  }
  const isBusy = ({ itemId }: ReviewItem) => sent.get(itemId)?.outcome === 'busy';
  const waitingOf = (items: readonly ReviewItem[]) => [
    ...items.filter((item) => item.status === 'pending' && !isBusy(item)),
    ...[...sent.values()].map(({ item }) => item).filter(isBusy),
  ];

  const renderGroup = ({ key, isRecent, items }: ReviewGroup) => (
    <li key={key}>
      {items.length > 1 && (
        <div className="tamb-review-groups__head">
          <KitText level="label" color="tertiary">
            {say(isRecent ? text.recentGroup : text.earlierGroup, { count: items.length })}
          </KitText>
          <DecisionButton
            about={items.map(({ itemId }) => itemId)}
            size="sm"
            variant="ghost"
            disabled={items.some(isBusy)}
            onDecide={() => void decideOn(items, 'reject')}
          >
            {say(text.rejectAll)}
          </DecisionButton>
          <DecisionButton
            about={items.map(({ itemId }) => itemId)}
            size="sm"
            variant="secondary"
            disabled={items.some(isBusy)}
            onDecide={() => void decideOn(items, 'approve')}
          >
            {say(text.approveAll)}
          </DecisionButton>
        </div>
      )}
      <div className="tamb-review-groups__stack">
        {items.map((item) => (
          <ReviewCard
            key={item.itemId}
            item={item}
            source={sourceOf(item)}
            when={formatRelativeTime(texts, item.createdAtMs, {
              nowMs,
              includeAgo: true,
              nowLabel: say(text.justNow),
            })}
            outcome={sent.get(item.itemId)?.outcome}
            onDecide={(decision) => void decideOn([item], decision)}
            onReview={() => review(item)}
          />
        ))}
      </div>
    </li>
  );
  const renderQueue = (items: readonly ReviewItem[]) => {
    const groups = reviewGroupsOf(waitingOf(items), nowMs);
    if (groups.length === 0) return <InfoPaneEmptyCopy>{say(text.nothingToReview)}</InfoPaneEmptyCopy>;
    return (
      <ul className="tamb-review-groups" aria-labelledby={headingId}>
        {groups.map(renderGroup)}
      </ul>
    );
  };
  return (
    <div ref={queue} className="tamb-review" tabIndex={-1}>
      <InfoPaneSection heading={say(text.toReview)} headingId={headingId}>
        {read.row({ value: renderQueue })}
      </InfoPaneSection>
      <ReviewHistory
        items={shownValueOf(read)?.filter(({ status }) => status !== 'pending') ?? []}
        {...{ roster, nowMs }}
      />
    </div>
  );
}
