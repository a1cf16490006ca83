import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { diffRuleText } from '../../platform/text/ruleTextDiff.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { text } from './notice/messages.ts';
import './ruleNotice.css';
import type { AutoReviewNotice } from './ruleNotices.ts';

interface RuleNoticeFrameProps {
  label: string;
  isLabelHidden?: boolean;
  action?: ReactNode;
  children: ReactNode;
}

const RuleNoticeFrame = ({ label, isLabelHidden, action, children }: RuleNoticeFrameProps) => (
  <div className="tamb-rule-notice" role="note" aria-label={label}>
    <div className="tamb-rule-notice__content">
      {!isLabelHidden && (
        <p className="tamb-rule-notice__label">
          <Icon name="shield-check" size="xs" aria-hidden />
          {label}
        </p>
      )}
      {children}
    </div>
    {action}
  </div>
);

export const RuleTextNotice = ({ label, children }: { label: string; children: string }) => (
  <RuleNoticeFrame label={label}>
    <p className="tamb-rule-notice__statement" dir="auto">
      {children}
    </p>
  </RuleNoticeFrame>
);

/** A grant's text is never cut: it is what the user agrees to. */
function RuleNoticeText({ rule, replaces, isGrant }: Omit<AutoReviewNotice, 'kind'> & { isGrant: boolean }) {
  const say = useTranslate();
  const paragraph = useRef<HTMLParagraphElement>(null);
  const [isExpanded, setIsExpanded] = useState(false);
  const [isCut, setIsCut] = useState(false);
  const isClamped = !isGrant && !isExpanded;
  useLayoutEffect(() => {
    const element = paragraph.current;
    if (!element || !isClamped) return;
    const measure = () => setIsCut(element.scrollHeight > element.clientHeight);
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    return () => observer.disconnect();
  }, [isClamped, rule.text]);
  const segments =
    replaces === undefined
      ? [{ text: rule.text, isInserted: false }]
      : diffRuleText({ before: replaces, after: rule.text });
  return (
    <>
      <p ref={paragraph} className="tamb-rule-notice__text" dir="auto" data-clamped={isClamped || undefined}>
        {segments.map((segment, index) =>
          segment.isInserted ? <ins key={index}>{segment.text}</ins> : segment.text,
        )}
      </p>
      {!isGrant && isCut && (
        <Button
          variant="ghost"
          size="sm"
          aria-expanded={isExpanded}
          onClick={() => setIsExpanded(!isExpanded)}
        >
          {say(isExpanded ? text.showLess : text.showMore)}
        </Button>
      )}
    </>
  );
}

/** Names the rule that let an action through, or that was just added or changed. */
function AutoReviewRuleNotice({
  notice,
  ...frame
}: { notice: AutoReviewNotice } & Pick<RuleNoticeFrameProps, 'isLabelHidden' | 'action'>) {
  const say = useTranslate();
  const { kind, ...rule } = notice;
  return (
    <RuleNoticeFrame {...frame} label={say(text[kind])}>
      <RuleNoticeText {...rule} isGrant={kind === 'granted'} />
    </RuleNoticeFrame>
  );
}

export const RuleNoticeList = ({
  notices,
  isLabelHidden,
}: {
  notices: readonly AutoReviewNotice[];
  isLabelHidden?: boolean;
}) =>
  notices.length > 0 && (
    <div className="tamb-rule-notices" data-labels-hidden={isLabelHidden || undefined}>
      {notices.map((notice) => (
        <AutoReviewRuleNotice
          key={[notice.kind, notice.rule.source, notice.rule.text].join(':')}
          {...{ notice, isLabelHidden }}
        />
      ))}
    </div>
  );
