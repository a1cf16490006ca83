import { IconButton } from '../platform/ui-kit/buttons/IconButton.tsx';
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
    <IconButton
      className="tamb-copy-value"
      data-subject={subject}
      variant="ghost"
      icon={isCopied ? 'check' : 'copy'}
      aria-label={ariaLabel}
      onClick={() => void copy(value)}
    />
  );
}
