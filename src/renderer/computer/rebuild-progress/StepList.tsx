import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { ProgressRingGlyph } from '../../platform/ui-kit/status/ProgressRing.tsx';
import './rebuildProgress.css';
import { stateText, text } from './messages.ts';
import type { Step } from './steps.ts';

export const ComputerStepList = ({ steps, label }: { steps: readonly Step[]; label: string }) => (
  <ol className="tamb-agent-computer-step-list" aria-label={label}>
    {steps.map((step) => (
      <ComputerStepRow key={step.label} {...step} />
    ))}
  </ol>
);

function ComputerStepRow({ label, state }: Step) {
  const say = useTranslate();
  return (
    <li
      className="tamb-agent-computer-step-row"
      data-state={state}
      aria-current={state === 'active' ? 'step' : undefined}
    >
      {state === 'active' ? (
        <ProgressRingGlyph indeterminate size={16} />
      ) : (
        <Icon name={state === 'done' ? 'check-circle' : 'circle-dashed'} size={16} aria-hidden />
      )}
      {label}
      <span className="tamb-agent-computer-step-row__state">
        {say(text.stepState, { stateText: say(stateText[state]) })}
      </span>
    </li>
  );
}
