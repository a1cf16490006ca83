import { type ReactNode, useRef } from 'react';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import {
  KitDialogAction,
  type KitDialogActionProps,
  KitDialogActions,
} from '../../platform/app-kit/dialog/actions.tsx';
import { KitDialog } from '../../platform/app-kit/dialog/KitDialog.tsx';
import { QuestionHeader } from '../../platform/app-kit/dialog/QuestionHeader.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

interface Action extends Pick<KitDialogActionProps, 'disabled' | 'destructive'> {
  label: MessageId;
  onClick(): void;
}

export interface ComputerLifecycleDialogProps {
  title: MessageId;
  description: MessageId;
  open: boolean;
  /** The user has opened it. Other dialogs open by themselves. */
  isAsked?: boolean;
  /** Without it, only the actions close the dialog. */
  onDismiss?(): void;
  className: string;
  /** The last is the primary one. */
  actions: readonly Action[];
  children?: ReactNode;
}

export function ComputerLifecycleDialog(props: ComputerLifecycleDialogProps) {
  const { title, description, open, isAsked = false, onDismiss, className, actions, children } = props;
  const say = useTranslate();
  const dialog = useRef<HTMLDivElement>(null);
  return (
    <KitDialog
      ref={dialog}
      open={open}
      size="md"
      isUnasked={!isAsked}
      // A user who goes on typing must not reset a computer.
      initialFocus={dialog}
      className={`tamb-computer-lifecycle-dialog ${className}`}
      isDismissable={onDismiss !== undefined}
      onClose={() => onDismiss?.()}
    >
      <QuestionHeader title={say(title)} description={say(description)} />
      {children}
      <KitDialogActions layout="responsive-stack">
        {actions.map(({ label, ...action }, index) => (
          <KitDialogAction
            key={label}
            {...action}
            variant={index === actions.length - 1 ? 'primary' : 'secondary'}
          >
            {say(label)}
          </KitDialogAction>
        ))}
      </KitDialogActions>
    </KitDialog>
  );
}

type Kind = 'reset' | 'recover';

export const ComputerFailureDialog = (props: {
  kind: Kind;
  open: boolean;
  canRetry: boolean;
  onRetry(): void;
  onDismiss(): void;
}) => (
  <ComputerLifecycleDialog
    className="tamb-computer-failure-dialog"
    title={text[`${props.kind}Failed`]}
    description={text[`${props.kind}FailedDetail`]}
    open={props.open}
    onDismiss={props.onDismiss}
    actions={[
      { label: text.dismiss, onClick: props.onDismiss },
      {
        label: text[`${props.kind}Again`],
        onClick: props.onRetry,
        destructive: props.kind === 'reset',
        disabled: !props.canRetry,
      },
    ]}
  />
);

export const ComputerCouldntReachDialog = (props: {
  open: boolean;
  canRecover: boolean;
  onRecover(): void;
  onRetry(): void;
}) => (
  <ComputerLifecycleDialog
    className="tamb-computer-couldnt-reach-dialog"
    title={text.couldntReach}
    description={text.couldntReachDetail}
    open={props.open}
    actions={[
      { label: text.recover, onClick: props.onRecover, disabled: !props.canRecover },
      { label: text.tryAgain, onClick: props.onRetry },
    ]}
  />
);

export const ComputerRecoverConfirmDialog = (props: {
  open: boolean;
  canRecover: boolean;
  onConfirm(): void;
  onCancel(): void;
}) => (
  <ComputerLifecycleDialog
    className="tamb-computer-recover-confirm-dialog"
    title={text.recoverConfirm}
    description={text.recoverConfirmDetail}
    open={props.open}
    isAsked
    onDismiss={props.onCancel}
    actions={[
      { label: text.cancel, onClick: props.onCancel },
      { label: text.recover, onClick: props.onConfirm, disabled: !props.canRecover },
    ]}
  />
);

export const ComputerTakingLongerDialog = (props: {
  kind: Kind;
  open: boolean;
  onKeepWaiting(): void;
  onContinueInBackground(): void;
}) => (
  <ComputerLifecycleDialog
    className="tamb-computer-taking-longer-dialog"
    title={text.takingLonger}
    description={text[`${props.kind}SlowDetail`]}
    open={props.open}
    onDismiss={props.onKeepWaiting}
    actions={[
      { label: text.keepWaiting, onClick: props.onKeepWaiting },
      { label: text.continueInBackground, onClick: props.onContinueInBackground },
    ]}
  />
);
