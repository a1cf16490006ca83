import { InputGroup } from '../../ui-kit/fields/InputGroup.tsx';

interface RevealButtonProps {
  isRevealed: boolean;
  /** Says what a press does now. */
  label: string;
  onToggle(): void;
}

/** Stands in the group of a field for a secret, which it shows and hides. */
export const RevealButton = ({ isRevealed, label, onToggle }: RevealButtonProps) => (
  <InputGroup.IconButton
    type="button"
    variant="ghost"
    icon={isRevealed ? 'eye-slash' : 'eye'}
    aria-label={label}
    onClick={onToggle}
  />
);
