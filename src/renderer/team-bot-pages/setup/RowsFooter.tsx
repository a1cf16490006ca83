import {
  KitDialogAction,
  type KitDialogActionProps,
  KitDialogActionsSpacer,
} from '../../platform/app-kit/dialog/actions.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { SetupActions } from './dialogShell.tsx';
import { text } from './messages.ts';

interface GhostCancelActionProps {
  label?: string;
  disabled?: boolean;
  onClick(): void;
}

export function GhostCancelAction({ label, disabled = false, onClick }: GhostCancelActionProps) {
  const say = useTranslate();
  return (
    <KitDialogAction variant="ghost" disabled={disabled} onClick={onClick}>
      {label ?? say(text.cancel)}
    </KitDialogAction>
  );
}

interface RowsFooterProps extends Pick<KitDialogActionProps, 'variant'> {
  label: string;
  onAddMore(): void;
  onCancel?: () => void;
}

/** Under the rows of a pane: the way to more of them. */
export const RowsFooter = ({ label, variant = 'secondary', onAddMore, onCancel }: RowsFooterProps) => (
  <SetupActions>
    {onCancel && <GhostCancelAction onClick={onCancel} />}
    <KitDialogActionsSpacer />
    <KitDialogAction variant={variant} onClick={onAddMore}>
      {label}
    </KitDialogAction>
  </SetupActions>
);
