import type { ReactNode } from 'react';
import { KitKeyCap } from '../../platform/app-kit/text/KitKeyCap.tsx';
import { keyLabelOf } from '../widget/answerParts.ts';
import './ruleProposal.css';

interface RuleProposalGroupProps<Step> {
  prompt: string;
  presentation: { kind: 'card' | 'dismissed' } | { kind: 'resolved'; answer?: string };
  steps: readonly Step[];
  /** What was picked in a step; without a recorded answer, what the step itself says. */
  pickOf: (step: Step, answer: string | undefined) => ReactNode;
  /** The live steps. */
  children: ReactNode;
}

// LATER(rule-proposals): a question by which a Bot proposes rule changes, step by step, is drawn from these.
export function RuleProposalGroup<Step>({
  prompt,
  presentation,
  steps,
  pickOf,
  children,
}: RuleProposalGroupProps<Step>) {
  const answer = presentation.kind === 'resolved' ? presentation.answer : undefined;
  return (
    <div
      className="tamb-rule-proposal"
      role="group"
      aria-label={prompt}
      data-dismissed={presentation.kind === 'dismissed' || undefined}
    >
      {presentation.kind === 'card'
        ? children
        : steps.map((step, index) => <div key={index}>{pickOf(step, answer)}</div>)}
    </div>
  );
}

export const RuleProposalStepPanel = ({ isActive, children }: { isActive: boolean; children: ReactNode }) => (
  <div className="tamb-rule-proposal__step" aria-hidden={!isActive || undefined} inert={!isActive}>
    {children}
  </div>
);

interface RuleProposalOptionRowProps {
  index: number;
  label: ReactNode;
  description?: ReactNode;
  isPicked: boolean;
  isOneLine?: boolean;
}

export const RuleProposalOptionRow = ({
  index,
  label,
  description,
  isPicked,
  isOneLine,
}: RuleProposalOptionRowProps) => (
  <div className="tamb-rule-proposal__option" data-picked={isPicked || undefined}>
    <KitKeyCap size="lg" isSelected={isPicked} aria-hidden>
      {keyLabelOf(index)}
    </KitKeyCap>
    <p data-one-line={isOneLine || undefined}>
      {label}
      {!isPicked && description && <small>{description}</small>}
    </p>
  </div>
);
