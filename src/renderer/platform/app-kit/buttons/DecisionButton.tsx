import { useStillness } from '../../../../foundation/page/stillness.ts';
import { Button, type ButtonProps } from '../../ui-kit/buttons/Button.tsx';

interface DecisionButtonProps extends Omit<ButtonProps, 'about' | 'ref' | 'onClick'> {
  /** What is decided on. */
  about: unknown;
  onDecide(): void;
}

/**
 * For a row of a list that changes by itself, or by what others do. Once one is decided on or has gone, the next comes up
 * under the pointer, where a press would decide on it unread.
 */
export function DecisionButton({ about, onDecide, ...button }: DecisionButtonProps) {
  const { ref, accepts } = useStillness({ about, isListed: true });
  return <Button {...button} ref={ref} onClick={(event) => accepts(event) && onDecide()} />;
}
