import { type ReactNode, type Ref, useEffect, useId, useRef } from 'react';
import { Button, type ButtonProps } from '../../platform/ui-kit/buttons/Button.tsx';
import { KitTile } from '../../platform/app-kit/rows/KitTile.tsx';
import { KitSurface, KitSurfaceBody } from '../../platform/app-kit/surface/KitSurface.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import type { IconLike } from '../../platform/ui-kit/icon/ControlIcon.tsx';
import { ProgressRingGlyph } from '../../platform/ui-kit/status/ProgressRing.tsx';
import { text } from './messages.ts';
import './request.css';
import { usePressGuard } from '../../../foundation/page/pressGuard.ts';
import { isEditableField } from '../../platform/input/textFields.ts';
import type { AnswerState } from './useAnswer.ts';

export interface RequestCardProps {
  icon: IconLike;
  title: ReactNode;
  /** Stands at the far end of the title. */
  badge?: ReactNode;
  /** Gives the card its note of failure, and its read-only form. */
  answer?: AnswerState;
  /** Marks the icon as waiting for the user. */
  isWaiting?: boolean;
  /** The main one first, the refusal last. */
  actions?: ReactNode;
  ref?: Ref<HTMLElement>;
  children?: ReactNode;
}

/** An open request: title, content, actions. The title wraps, since it may say what is approved. */
export function RequestCard({
  icon,
  title,
  badge,
  answer,
  isWaiting = true,
  actions,
  ref,
  children,
}: RequestCardProps) {
  const say = useTranslate();
  const titleId = useId();
  const isReadOnly = answer?.phase === 'open' && !answer.canAnswer;
  return (
    <KitSurface
      ref={ref}
      surface="elevated"
      className="tamb-request"
      role="group"
      aria-labelledby={titleId}
      aria-busy={answer?.phase === 'running' || undefined}
      data-find-skip="card"
      titlebar={
        <>
          <KitTile icon={icon} tone={isWaiting ? 'yellow' : undefined} />
          <h3 id={titleId} className="tamb-request__title">
            {title}
          </h3>
          {badge}
        </>
      }
    >
      <KitSurfaceBody>
        {children}
        {answer?.note && <AnswerNote>{answer.note}</AnswerNote>}
        {isReadOnly ? (
          <RequestText>{say(text.readOnly)}</RequestText>
        ) : (
          actions && <div className="tamb-request__actions">{actions}</div>
        )}
      </KitSurfaceBody>
    </KitSurface>
  );
}

/** A supporting sentence of a card. */
export const RequestText = ({ children }: { children: ReactNode }) => (
  <p className="tamb-request__text">{children}</p>
);

export const AnswerNote = ({ children }: { children: ReactNode }) => (
  <p className="tamb-request__note" role="alert">
    {children}
  </p>
);

/** Beside the verb of the button whose answer is on its way. */
export const RUNNING_ICON = <ProgressRingGlyph indeterminate size="xs" />;

export interface AnswerButtonProps extends Omit<ButtonProps, 'onClick' | 'isPending' | 'ref' | 'about'> {
  answer: AnswerState;
  /** The button's choice, as the plan's `choiceOf` names it. */
  choice: string;
  /** The verb, while this answer runs: "Allowing". */
  runningLabel?: string;
  /** What the user answers for besides the entry, such as the chosen means of payment: plain data (see `pressGuard.ts`). */
  about?: unknown;
  /** Left out of a submit button, whose form answers. */
  onAnswer?: () => void;
}

export function AnswerButton({
  answer,
  choice,
  runningLabel,
  about,
  onAnswer,
  disabled,
  children,
  ...button
}: AnswerButtonProps) {
  const isRunning = answer.phase === 'running' && answer.choice === choice;
  const isDisabled = disabled || !answer.canAnswer;
  const pressed = useRef<HTMLButtonElement>(null);
  const { ref, accepts } = usePressGuard({ ...answer.shown, about: [answer.shown.about, about] });
  // After an answer that failed, the next press of Enter is another try.
  useEffect(() => {
    if (isDisabled) return;
    const control = pressed.current;
    pressed.current = null;
    if (control && document.activeElement === rowOf(control)) control.focus({ preventScroll: true });
  }, [isDisabled]);
  return (
    <Button
      {...button}
      ref={ref}
      disabled={isDisabled}
      {...(isRunning && { leadingIcon: RUNNING_ICON })}
      onClick={(event) => {
        if (!accepts(event) || !onAnswer) return;
        const { currentTarget } = event;
        keepFocusInRow(currentTarget);
        pressed.current = currentTarget;
        onAnswer();
      }}
    >
      {(isRunning && runningLabel) || children}
    </Button>
  );
}

/**
 * For a control that is about to be disabled or removed. If the user answered from a field, that gets the focus back
 * once it can be edited again: after a failure, a corrected secret would otherwise be typed into the prompt.
 */
export function keepFocusInRow(control: Element | null): void {
  const row = control && rowOf(control);
  if (!row) return;
  const { activeElement: field } = document;
  row.focus({ preventScroll: true });
  if (!(field instanceof HTMLElement) || !row.contains(field) || !isEditableField(field)) return;
  const changes = new MutationObserver(() => {
    if (field.matches(':disabled, [readonly]')) return;
    changes.disconnect();
    if (document.activeElement === row) field.focus({ preventScroll: true });
  });
  changes.observe(field, { attributeFilter: ['disabled'] });
}

const rowOf = (control: Element) => control.closest<HTMLElement>('.tamb-row');
