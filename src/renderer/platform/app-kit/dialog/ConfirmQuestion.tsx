import { type ReactNode, useEffect, useId, useRef, useState } from 'react';
import { createDelayPolicy } from '../../../../foundation/timing/delay.ts';
import { useIsMounted } from '../../behaviours/useIsMounted.ts';
import { captureError } from '../../errorReports.ts';
import { useTranslate } from '../../messages/useTranslate.ts';
import { Radio, RadioGroup } from '../../ui-kit/choices/Radio.tsx';
import { KitText } from '../text/KitText.tsx';
import { KitDialogAction, KitDialogActions } from './actions.tsx';
import { type ConfirmSpec, lateFailureTeller, type OpenConfirm } from './ask.ts';
import './ConfirmQuestion.css';
import { KitDialog, KitDialogBody } from './KitDialog.tsx';
import { text } from './messages.ts';
import { QuestionHeader } from './QuestionHeader.tsx';

type Stage =
  | { kind: 'asking'; failure: string | null }
  | { kind: 'performing'; canBeLeft: boolean }
  | { kind: 'answered' };

/** When the connection hangs, an action takes minutes, and the dialog covers the whole window. */
const patience = createDelayPolicy({ name: 'question-patience', delayMs: 5000 });

interface ConfirmQuestionProps {
  question: OpenConfirm;
  onClosed(): void;
  /** Stands above the title. */
  mark?: ReactNode;
  /** What the question is about, below its description. */
  children?: (isPerforming: boolean) => ReactNode;
}

export function ConfirmQuestion({ question, onClosed, mark, children }: ConfirmQuestionProps) {
  const say = useTranslate();
  const [spec, setSpec] = useState(question.spec);
  const [stage, setStage] = useState<Stage>({ kind: 'asking', failure: null });
  const [choice, setChoice] = useState(firstChoice(spec));
  const cancelButton = useRef<HTMLButtonElement>(null);
  const dialog = useRef<HTMLDivElement>(null);
  const isAnswered = useRef(false);
  const isMounted = useIsMounted();
  const { watch, isUnasked } = question.spec;

  useEffect(
    () =>
      watch?.((next) => {
        setSpec(next);
        setChoice((chosen) => (isOffered(next, chosen) ? chosen : firstChoice(next)));
      }),
    [watch],
  );

  const answer = (isConfirmed: boolean) => {
    isAnswered.current = true;
    setStage({ kind: 'answered' });
    question.answer(isConfirmed);
  };
  const confirm = async () => {
    // While it closes, the second press of a double click still gets here.
    if (isAnswered.current) return;
    if (!spec.perform) return answer(true);
    const tellLate = lateFailureTeller();
    setStage({ kind: 'performing', canBeLeft: false });
    const waiting = spec.staysWhileBusy
      ? null
      : patience.arm(() => setStage({ kind: 'performing', canBeLeft: true }));
    const failure = await spec.perform(choice).catch((error: unknown) => {
      captureError(error, { area: 'confirm-dialog' });
      return say(text.failed);
    });
    waiting?.dispose();
    if (!failure) answer(true);
    else if (isAnswered.current || !isMounted()) tellLate({ title: spec.title, failure });
    else setStage({ kind: 'asking', failure });
  };

  const isPerforming = stage.kind === 'performing';
  const isHeld = isPerforming && !stage.canBeLeft;
  const canBeLeft = isPerforming && stage.canBeLeft;
  // The pending button has the focus, but can't be pressed.
  useEffect(() => {
    if (canBeLeft) cancelButton.current?.focus();
  }, [canBeLeft]);
  const failure = stage.kind === 'asking' ? stage.failure : null;
  const { title, description, warning, footnote, choices, destructive = false } = spec;
  return (
    <KitDialog
      open={stage.kind !== 'answered'}
      onOpenChange={(_, change) => (isHeld ? change.cancel() : answer(false))}
      onTransitionStatusChange={onClosed}
      isAnimated
      role="alertdialog"
      isUnasked={isUnasked}
      size={spec.size ?? 'sm'}
      ref={dialog}
      initialFocus={
        { cancel: cancelButton, surface: dialog, confirm: 'primary-action' as const }[
          spec.initialFocus ?? 'confirm'
        ]
      }
      disablePointerDismissal={!(spec.closeOnOutsidePress ?? true)}
    >
      <QuestionHeader {...{ title, description, mark }} />
      {(children || warning || footnote || choices || failure) && (
        <KitDialogBody>
          <div className="tamb-kit-question">
            {children?.(isPerforming)}
            {choices && (
              <Choices {...choices} choice={choice} onChoose={setChoice} isDisabled={isPerforming} />
            )}
            {warning && <KitText color="yellow">{warning}</KitText>}
            {footnote && (
              <KitText level="label" color="tertiary">
                {footnote}
              </KitText>
            )}
            {failure && (
              <KitText color="red" role="alert">
                {failure}
              </KitText>
            )}
          </div>
        </KitDialogBody>
      )}
      <KitDialogActions layout="responsive-stack">
        <KitDialogAction ref={cancelButton} variant="ghost" disabled={isHeld} onClick={() => answer(false)}>
          {canBeLeft ? say(text.close) : (spec.cancelLabel ?? say(text.cancel))}
        </KitDialogAction>
        <KitDialogAction
          variant="primary"
          destructive={destructive}
          disabled={choices !== undefined && choice === null}
          isPending={isPerforming}
          pendingLabel={spec.pendingLabel}
          onClick={() => void confirm()}
        >
          {spec.confirmLabel}
        </KitDialogAction>
      </KitDialogActions>
    </KitDialog>
  );
}

/** An option isn't chosen just because it is listed first. */
function firstChoice({ choices }: ConfirmSpec): string | null {
  const [only, ...others] = choices?.options ?? [];
  return choices?.choice ?? (others.length === 0 ? (only?.value ?? null) : null);
}

const isOffered = ({ choices }: ConfirmSpec, value: string | null) =>
  choices?.options.some((option) => option.value === value) ?? false;

interface ChoicesProps extends Omit<NonNullable<ConfirmSpec['choices']>, 'choice'> {
  choice: string | null;
  onChoose: (value: string) => void;
  isDisabled: boolean;
}

function Choices({ label, options, choice, onChoose, isDisabled }: ChoicesProps) {
  const id = useId();
  return (
    <RadioGroup
      aria-label={label}
      value={choice}
      onValueChange={(value) => onChoose(value as string)}
      disabled={isDisabled}
      className="tamb-kit-question__choices"
    >
      {options.map((option) => (
        <label key={option.value}>
          <Radio value={option.value} aria-describedby={`${id}-${option.value}`} />
          <span>
            <KitText as="span">{option.label}</KitText>
            {option.description && (
              <KitText as="div" id={`${id}-${option.value}`} level="label" color="tertiary">
                {option.description}
              </KitText>
            )}
          </span>
        </label>
      ))}
    </RadioGroup>
  );
}
