import { useId } from 'react';
import type { ReviewChange, ReviewItem } from '../../../../contracts/host/botReview.ts';
import type { Texts } from '../../../../foundation/messages/texts.ts';
import type { ReviewDecision } from '../../../client/directory/botReview.ts';
import { DecisionButton } from '../../../platform/app-kit/buttons/DecisionButton.tsx';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { text } from './messages.ts';
import type { ReviewOutcome } from './useReviewOutcomes.ts';

export function changeText({ say }: Pick<Texts, 'say'>, change: ReviewChange): string {
  if (change.kind === 'other') return say(text.otherChange);
  if (change.kind === 'skill') return say(text[change.action], { name: change.name });
  const type = change.memoryType || (change.kind === 'folderMemory' ? change.path : '');
  return say(change.action === 'forget' ? text.forgets : text.remembers, { type });
}

interface ReviewCardProps {
  item: ReviewItem;
  source: string;
  when: string;
  outcome: ReviewOutcome | undefined;
  onDecide(decision: ReviewDecision): void;
  onReview(): void;
}

export function ReviewCard({ item, source, when, outcome, onDecide, onReview }: ReviewCardProps) {
  const texts = useTexts();
  const { say } = texts;
  const detailId = useId();
  const summary = item.summary || changeText(texts, item.change);
  const proposed = [item.change, item.content];
  const button = { size: 'lg', disabled: outcome === 'busy' || outcome === 'decided' } as const;
  return (
    <article
      className="tamb-review-card"
      aria-label={summary}
      aria-describedby={detailId}
      aria-busy={outcome === 'busy'}
    >
      <KitText as="header" level="label" color="tertiary">
        <Icon name={item.change.kind === 'skill' ? 'book' : 'brain'} />
        <span>{say(text.proposal)}</span>
        {when}
      </KitText>
      <div>
        <KitText as="h4" weight="semibold">
          <bdi>{summary}</bdi>
        </KitText>
        <KitText as="p" level="label" color="tertiary">
          {source}
        </KitText>
      </div>
      <ChangeDetail id={detailId} item={item} />
      <footer>
        <KitText role="alert" level="label" color="red">
          {outcome === 'failed' && say(text.saveFailed)}
        </KitText>
        <Button {...button} variant="ghost" onClick={onReview}>
          {say(text.review)}
        </Button>
        <DecisionButton {...button} about={proposed} variant="secondary" onDecide={() => onDecide('reject')}>
          {say(text.reject)}
        </DecisionButton>
        <DecisionButton {...button} about={proposed} variant="primary" onDecide={() => onDecide('approve')}>
          {say(text.approve)}
        </DecisionButton>
      </footer>
    </article>
  );
}

/** All of what would be kept, as plain text: markdown could hide a part of it. */
function ChangeDetail({ id, item: { summary, change, content } }: { id: string; item: ReviewItem }) {
  const texts = useTexts();
  const words = content?.kind === 'skill' ? content.description : content?.text;
  return (
    <section id={id} className="tamb-review-card__change" aria-label={summary}>
      <KitText as="p" level="label" color="tertiary">
        {changeText(texts, change)}
      </KitText>
      {words && (
        <KitText as="p" level="body2" dir="auto">
          {words}
        </KitText>
      )}
      {content?.kind === 'skill' && content.body && <pre dir="auto">{content.body}</pre>}
    </section>
  );
}
