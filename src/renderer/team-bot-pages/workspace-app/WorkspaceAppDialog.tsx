import { type ReactNode, useState } from 'react';
import { KitDialogActions, KitDialogActionsSpacer } from '../../platform/app-kit/dialog/actions.tsx';
import {
  KitDialog,
  KitDialogBody,
  KitDialogClose,
  KitDialogDescription,
  KitDialogHeader,
  KitDialogTitle,
} from '../../platform/app-kit/dialog/KitDialog.tsx';
import './workspaceApp.css';

interface WorkspaceAppDialogProps {
  /** The dialog has gone from the screen. */
  onClosed(): void;
  /** Gets the way to close the dialog, with its transition. */
  children(close: () => void): ReactNode;
}

/** Where a Bot's app in Slack or Microsoft Teams is added, followed and removed. */
export function WorkspaceAppDialog({ onClosed, children }: WorkspaceAppDialogProps) {
  const [isOpen, setOpen] = useState(true);
  const close = () => setOpen(false);
  return (
    <KitDialog
      open={isOpen}
      onOpenChange={close}
      onTransitionStatusChange={onClosed}
      size="md"
      variant="rich"
      isAnimated
    >
      {children(close)}
    </KitDialog>
  );
}

export interface WorkspaceAppFaceProps {
  title: string;
  /** What the app is for, or how it stands. */
  subtitle?: ReactNode;
  /** Notes, and what is to be chosen. */
  children?: ReactNode;
  /** At the start of the footer: leaving, removing, another way. */
  startActions?: ReactNode;
  /** At its end: the one next step. */
  actions?: ReactNode;
}

/** What stands in the dialog at one step. */
export const WorkspaceAppFace = ({
  title,
  subtitle,
  children,
  startActions,
  actions,
}: WorkspaceAppFaceProps) => (
  <>
    <KitDialogHeader>
      <KitDialogTitle>{title}</KitDialogTitle>
      {subtitle && (
        <KitDialogDescription size="md" color="secondary">
          {subtitle}
        </KitDialogDescription>
      )}
    </KitDialogHeader>
    <KitDialogBody>
      <div className="tamb-workspace-app" aria-live="polite">
        {children}
      </div>
    </KitDialogBody>
    {(startActions || actions) && (
      <KitDialogActions>
        {startActions}
        {startActions && <KitDialogActionsSpacer />}
        {actions}
      </KitDialogActions>
    )}
    <KitDialogClose />
  </>
);
