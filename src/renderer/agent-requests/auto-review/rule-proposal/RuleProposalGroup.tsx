import { type ReactNode, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import {
  KEEP_RULES,
  type ProposedRule,
  type RuleProposal,
  rulePicksOf,
} from '../../../../card-formats/ruleProposal.ts';
import { usePressGuard } from '../../../../foundation/page/pressGuard.ts';
import { AnswerButton, AnswerNote, keepFocusInRow } from '../../../chat/answers/RequestCard.tsx';
import type { WidgetAnswer } from '../../../chat/answers/useWidgetAnswer.ts';
import { visibleLineOf } from '../../../chat/answers/visibleText.ts';
import type { WidgetDraft } from '../../../client/answers/answerKinds.ts';
import type { WidgetQuestionState } from '../../../client/entries/widgetState.ts';
import { KitKeyCap } from '../../../platform/app-kit/text/KitKeyCap.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { keyLabelOf } from '../../widget/answerParts.ts';
import { OptionButton } from '../../widget/OptionRow.tsx';
import { useOptionKeys } from '../../widget/useOptionKeys.ts';
import { text } from '../messages.ts';
import { AutoReviewRuleChangeText } from '../RuleChangeText.tsx';
import { useAreRulesInUse } from '../useAreRulesInUse.ts';
import './ruleProposal.css';

interface StepsProps {
  proposal: RuleProposal;
  answer: WidgetAnswer;
  /** What was picked in each step, as `pickOf` writes it. */
  picks: readonly string[];
  onDraft(draft: WidgetDraft): void;
}

interface RuleProposalGroupProps extends StepsProps {
  labelledBy: string;
  presentation: { kind: 'dismissed' } | WidgetQuestionState;
}

/** With all its words: a rule that the Bot changes afterwards isn't the one that was picked. */
const pickOf = (option: ProposedRule | null): string => (option ? JSON.stringify(option) : KEEP_RULES);

/** The changes of the rules that a Bot proposes, step by step, and afterwards what became of them. */
export function RuleProposalGroup({ labelledBy, presentation, ...props }: RuleProposalGroupProps) {
  const { kind } = presentation;
  return (
    <div role="group" aria-labelledby={labelledBy} data-dismissed={kind === 'dismissed' || undefined}>
      {kind === 'card' ? (
        <ProposalSteps {...props} />
      ) : (
        <PickSummary
          proposal={props.proposal}
          answer={kind === 'resolved' ? presentation.answer : undefined}
        />
      )}
    </div>
  );
}

function ProposalSteps({ proposal: { steps }, answer, picks, onDraft }: StepsProps) {
  const say = useTranslate();
  const question = useRef<HTMLDivElement>(null);
  const areRulesInUse = useAreRulesInUse();
  const picked = steps.map(({ options }, step) => {
    const option = [...options, null].find((one) => pickOf(one) === picks[step]);
    return option === null ? KEEP_RULES : option?.value;
  });
  const open = picked.indexOf(undefined);
  const last = steps.length - 1;
  const [wanted, setCurrent] = useState(last);
  const current = open === -1 ? wanted : Math.min(wanted, open);
  // The next step's options appear under the same pointer and letter keys.
  const shown = { ...answer.shown, about: [answer.shown.about, current] };
  const letters = usePressGuard(shown);

  function turnTo(next: number) {
    const isByKeyboard = document.activeElement?.matches(':focus-visible') === true;
    keepFocusInRow(question.current);
    flushSync(() => setCurrent(next));
    const panel = question.current?.querySelector<HTMLElement>(':scope > :not([inert])');
    if (isByKeyboard) panel?.focus({ preventScroll: true });
  }
  function pick(option: ProposedRule | null) {
    const selected = steps.map((_, step) => (step === current ? pickOf(option) : (picks[step] ?? '')));
    onDraft({ ownWords: '', selected });
    if (current < last) turnTo(current + 1);
  }
  useOptionKeys(question, (index) => {
    const options = steps[current]?.options ?? [];
    if (!answer.canAnswer || index > options.length) return false;
    if (letters.accepts()) pick(options[index] ?? null);
    return true;
  });

  const changesRules = picked.some((value) => value && value !== KEEP_RULES);
  return (
    <>
      <div ref={question} className="tamb-rule-steps">
        {steps.map(({ prompt, options }, step) => (
          <RuleProposalStepPanel key={step} prompt={prompt} isActive={step === current}>
            {[...options, null].map((option, index) => {
              const value = option?.value ?? KEEP_RULES;
              return (
                <OptionButton
                  key={value}
                  shown={shown}
                  index={index}
                  label={
                    option ? (
                      <AutoReviewRuleChangeText change={option.change} isHighlighted />
                    ) : (
                      say(text.keepRules)
                    )
                  }
                  description={option && <OptionDetails option={option} />}
                  isSelected={picked[step] === value}
                  isRunning={false}
                  aria-pressed={picked[step] === value}
                  disabled={!answer.canAnswer}
                  onChoose={() => pick(option)}
                />
              );
            })}
          </RuleProposalStepPanel>
        ))}
      </div>
      {areRulesInUse === false && <p className="tamb-widget__note">{say(text.ownRulesUnused)}</p>}
      {(last > 0 || open === -1 || answer.note) && (
        <div className="tamb-widget__footer tamb-rule-steps__footer" data-find-skip="">
          {open === -1 && (
            <AnswerButton
              answer={answer}
              choice="answered"
              size="lg"
              variant="primary"
              about={picked}
              runningLabel={changesRules ? say(text.savingRules) : undefined}
              onAnswer={() => void answer.answer({ kind: 'answered', value: picked.join('\n') })}
            >
              {say(changesRules ? text.saveRules : text.keepAll)}
            </AnswerButton>
          )}
          {current > 0 && (
            <Button size="lg" disabled={!answer.canAnswer} onClick={() => turnTo(current - 1)}>
              {say(text.stepBack)}
            </Button>
          )}
          {last > 0 && (
            <span role="status">{say(text.ruleStep, { number: current + 1, count: steps.length })}</span>
          )}
          {answer.note && <AnswerNote>{answer.note}</AnswerNote>}
        </div>
      )}
    </>
  );
}

/** What the Bot says about the rule, and the rule that it would replace. */
function OptionDetails({ option: { change, description } }: { option: ProposedRule }) {
  const say = useTranslate();
  const rule = change.replaces && visibleLineOf(change.replaces);
  return (
    <>
      {description && visibleLineOf(description)}
      {description && rule && <br />}
      {rule && say(change.kind === 'update' ? text.replacesRule : text.replacesIfFull, { rule })}
    </>
  );
}

interface StepPanelProps {
  prompt: string | undefined;
  isActive: boolean;
  children: ReactNode;
}

/** All steps share one place, so that the card keeps its height from step to step. */
const RuleProposalStepPanel = ({ prompt, isActive, children }: StepPanelProps) => (
  <div
    className="tamb-widget__rows"
    role="group"
    aria-label={prompt && visibleLineOf(prompt)}
    tabIndex={-1}
    inert={!isActive}
    aria-hidden={!isActive || undefined}
  >
    {prompt && (
      <p className="tamb-rule-steps__prompt" dir="auto">
        {visibleLineOf(prompt)}
      </p>
    )}
    {children}
  </div>
);

/** What was picked in each step. Without an answer, each step shows its first rule. */
function PickSummary({ proposal, answer }: { proposal: RuleProposal; answer: string | undefined }) {
  const say = useTranslate();
  const picks = answer === undefined ? [] : rulePicksOf(proposal, answer);
  return (
    <div className="tamb-widget__rows" data-find-skip="">
      {proposal.steps.map(({ options }, step) => {
        const isPicked = answer !== undefined;
        const option = isPicked ? picks[step] : options[0];
        return (
          <RuleProposalOptionRow
            key={step}
            index={option ? options.indexOf(option) : options.length}
            label={option ? <AutoReviewRuleChangeText change={option.change} /> : say(text.keepRules)}
            description={option?.description}
            isPicked={isPicked}
            isOneLine={!isPicked}
          />
        );
      })}
    </div>
  );
}

interface OptionRowProps {
  index: number;
  label: ReactNode;
  description: string | undefined;
  isPicked: boolean;
  isOneLine: boolean;
}

const RuleProposalOptionRow = ({ index, label, description, isPicked, isOneLine }: OptionRowProps) => (
  <div className="tamb-widget__row tamb-rule-pick" data-picked={isPicked || undefined}>
    <KitKeyCap size="lg" isSelected={isPicked} aria-hidden>
      {keyLabelOf(index)}
    </KitKeyCap>
    <span className="tamb-widget__words" data-one-line={isOneLine || undefined}>
      <bdi>{label}</bdi>
      {!isPicked && description && (
        <small>
          <bdi>{visibleLineOf(description)}</bdi>
        </small>
      )}
    </span>
  </div>
);
