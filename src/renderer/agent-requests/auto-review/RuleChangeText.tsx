import type { AutoReviewRuleChange } from '../../../foundation/model/settings/autoReviewRules.ts';
import { visibleLineOf } from '../../chat/answers/visibleText.ts';
import { Message } from '../../platform/messages/Message.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { diffRuleText } from '../../platform/text/ruleTextDiff.ts';
import { text } from './messages.ts';

const FORMS = {
  labelled: { allow: text.allowLabelled, ask_first: text.askFirstLabelled },
  sentence: { allow: text.allowSentence, ask_first: text.askFirstSentence },
  deleted: { allow: text.allowDeleted, ask_first: text.askFirstDeleted },
};

/** Only a single English phrase such as "Sending e-mail" can follow "before". */
const fitsSentence = (rule: string, locale: string) =>
  locale.startsWith('en') && /^[A-Z]?[a-z]{2,}ing\s/.test(rule) && !/[.!?:](\s|$)/.test(rule);

const inMidSentence = (rule: string, locale: string) =>
  rule.replace(/^\p{Lu}(?=\p{Ll})/u, (first) => first.toLocaleLowerCase(locale));

/** What a rule will do, in one line. Highlighted, an update marks the words that it adds. */
export function AutoReviewRuleChangeText({
  change,
  isHighlighted = false,
}: {
  change: AutoReviewRuleChange;
  isHighlighted?: boolean;
}) {
  const { locale } = useTexts();
  const isDeleted = change.kind === 'delete';
  const isSentence = !isDeleted && fitsSentence(change.text.trim(), locale);
  const shown = (rule: string) =>
    visibleLineOf(isSentence ? inMidSentence(rule.trim(), locale) : rule.trim());
  const rule = shown(change.text);
  const before = isHighlighted && change.kind === 'update' && change.replaces ? shown(change.replaces) : rule;
  return (
    <Message
      id={FORMS[isDeleted ? 'deleted' : isSentence ? 'sentence' : 'labelled'][change.effect]}
      values={{ rule }}
      components={{ 0: <RuleWords before={before} after={rule} /> }}
    />
  );
}

const RuleWords = ({ before, after }: { before: string; after: string }) => (
  <bdi>
    {diffRuleText({ before, after }).map((segment, index) =>
      segment.isInserted ? <ins key={index}>{segment.text}</ins> : segment.text,
    )}
  </bdi>
);
