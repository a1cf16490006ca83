import { useStillness } from '../../../../foundation/page/stillness.ts';
import { Button, type ButtonProps } from '../../../platform/ui-kit/buttons/Button.tsx';

interface DecisionButtonProps extends Omit<ButtonProps, 'about' | 'ref' | 'onClick'> {
  /** What is decided on. */
  about: unknown;
  onDecide(): void;
}

/** Once a proposal is decided on, the next comes up under the pointer, where a double click would decide on it unread. */
export function DecisionButton({ about, onDecide, ...button }: DecisionButtonProps) {
  const { ref, accepts } = useStillness({ about });
  return <Button {...button} ref={ref} onClick={(event) => accepts(event) && onDecide()} />;
}
