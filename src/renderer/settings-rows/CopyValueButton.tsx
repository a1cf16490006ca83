import { KitIconButton } from '../platform/app-kit/buttons/buttons.tsx';
import { useCopiedFlag } from '../platform/clipboard/useCopyStatus.ts';
import './settingsRows.css';

export interface CopyValueButtonProps {
  ariaLabel: string;
  subject: 'email' | 'id';
  value: string;
}

export function CopyValueButton({ ariaLabel, subject, value }: CopyValueButtonProps) {
  const [isCopied, copy] = useCopiedFlag();
  return (
    <KitIconButton
      className="tamb-copy-value"
      data-subject={subject}
      variant="tertiary"
      icon={isCopied ? 'check' : 'copy'}
      aria-label={ariaLabel}
      onClick={() => void copy(value)}
    />
  );
}
