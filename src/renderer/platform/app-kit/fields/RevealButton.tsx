import type { MouseEvent } from 'react';
import { focusFieldBeside } from '../../ui-kit/fields/focusFieldBeside.ts';
import { InputGroup } from '../../ui-kit/fields/InputGroup.tsx';

interface RevealButtonProps {
  isRevealed: boolean;
  /** Says what a press does now. */
  label: string;
  onToggle(): void;
}

/** Stands in the group of a field for a secret, which it shows and hides. After a click, one types on in the field. */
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
