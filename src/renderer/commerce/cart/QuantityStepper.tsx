import { usePressGuard } from '../../../foundation/page/pressGuard.ts';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import './cartStage.css';

interface QuantityStepperProps {
  quantity: number;
  max: number;
  isDisabled?: boolean;
  labels: Record<'group' | 'remove' | 'decrease' | 'increase', string>;
  /** With 0 the item is to be removed. */
  onChange(quantity: number): void;
}

export function QuantityStepper({
  quantity,
  max,
  isDisabled = false,
  labels,
  onChange,
}: QuantityStepperProps) {
  const { locale } = useTexts();
  const isLast = quantity <= 1;
  // The Bot changes the cart, too.
  const { ref, accepts } = usePressGuard({ about: isLast, isListed: true });
  return (
    <span className="tamb-quantity" role="group" aria-label={labels.group}>
      <IconButton
        ref={ref}
        rounded
        // Quick presses stop at one, and don't remove the item.
        data-step={isLast ? undefined : ''}
        icon={isLast ? 'trash' : 'minus'}
        aria-label={isLast ? labels.remove : labels.decrease}
        disabled={isDisabled}
        onClick={(press) => (!isLast || accepts(press)) && onChange(quantity - 1)}
      />
      <output aria-live="polite">
        {/* Each number is a new element, so that it is animated. */}
        <span key={quantity}>{quantity.toLocaleString(locale)}</span>
      </output>
      <IconButton
        rounded
        data-step
        icon="plus"
        aria-label={labels.increase}
        disabled={isDisabled || quantity >= max}
        onClick={() => onChange(quantity + 1)}
      />
    </span>
  );
}
