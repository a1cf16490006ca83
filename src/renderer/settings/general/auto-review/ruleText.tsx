import { type ReactNode, useCallback, useState } from 'react';
import { observeExtent } from '../../../platform/behaviours/observeExtent.ts';
import { useOverflowToggle } from '../../../platform/behaviours/overflowToggle.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { Tooltip } from '../../../platform/ui-kit/floating/Tooltip.tsx';
import { text } from './messages.ts';

interface AutoReviewRuleRowProps {
  text: string;
  behaviorLabel: string;
  actions: ReactNode;
  /** The user can't change it. */
  locked?: boolean;
}

export const AutoReviewRuleRow = ({
  text: rule,
  behaviorLabel,
  actions,
  locked = false,
}: AutoReviewRuleRowProps) => (
  <div role="row" className="tamb-auto-review-rule" data-locked={locked || undefined}>
    <div role="cell">{locked ? <LockedRuleText text={rule} /> : <ExpandableRuleText text={rule} />}</div>
    <div role="cell">{behaviorLabel}</div>
    <div role="cell">{actions}</div>
  </div>
);

/** One line; pointing at it shows what was cut off. */
function LockedRuleText({ text: rule }: { text: string }) {
  const [isCut, setIsCut] = useState(false);
  const attach = useCallback((line: HTMLElement | null) => {
    if (!line) return;
    const measure = () => setIsCut(line.scrollWidth > line.clientWidth);
    measure();
    return observeExtent(line, measure);
  }, []);
  return (
    <Tooltip content={rule} disabled={!isCut}>
      <p ref={attach} dir="auto" tabIndex={isCut ? 0 : undefined}>
        {rule}
      </p>
    </Tooltip>
  );
}

function ExpandableRuleText({ text: rule }: { text: string }) {
  const say = useTranslate();
  const { attach, canExpand, isExpanded, toggle } = useOverflowToggle();
  return (
    <>
      <p ref={attach} dir="auto" data-clamped={!isExpanded || undefined}>
        {rule}
      </p>
      {canExpand && (
        <Button variant="ghost" size="xs" aria-expanded={isExpanded} onClick={toggle}>
          {say(isExpanded ? text.showLess : text.showMore)}
        </Button>
      )}
    </>
  );
}
