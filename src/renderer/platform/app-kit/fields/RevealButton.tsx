import type { MouseEvent } from 'react';
import { focusFieldBeside } from '../../ui-kit/fields/focusFieldBeside.ts';
import { InputGroup } from '../../ui-kit/fields/InputGroup.tsx';

interface RevealButtonProps {
  isRevealed: boolean;
  /** Says what a press does now. */
  label: string;
  onToggle(): void;
}

/**
 * Belongs in the group of a field for a secret, and shows or hides that. After a click, the field has the focus again.
 */
export function RevealButton({ isRevealed, label, onToggle }: RevealButtonProps) {
  const onClick = ({ detail, currentTarget }: MouseEvent) => {
    onToggle();
    if (detail > 0) focusFieldBeside(currentTarget);
  };
  return (
    <InputGroup.IconButton
      type="button"
      variant="ghost"
      icon={isRevealed ? 'eye-slash' : 'eye'}
      aria-label={label}
      onMouseDown={(event) => event.preventDefault()}
      onClick={onClick}
    />
  );
}
