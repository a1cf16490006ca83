import { Button, type ButtonProps } from '../../ui-kit/buttons/Button.tsx';
import { useRowDecision } from './useRowDecision.ts';

interface DecisionButtonProps extends Omit<ButtonProps, 'about' | 'ref' | 'onClick'> {
  /** What is decided on. */
  about: unknown;
  onDecide(): void;
}

export const DecisionButton = ({ about, onDecide, ...button }: DecisionButtonProps) => (
  <Button {...button} {...useRowDecision(about, () => onDecide())} />
);
