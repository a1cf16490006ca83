import type { ReactNode } from 'react';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { CardLine } from '../kit/CardFrame.tsx';

export interface ChoiceRowProps {
  label: string;
  description: ReactNode;
  value: string;
  isSelected: boolean;
  /** Null closes the choice: the selected row stays readable, the others are disabled. */
  onPick: (() => void) | null;
}

/** One of several ways to buy a flight. */
export const ChoiceRow = ({ label, description, value, isSelected, onPick }: ChoiceRowProps) => (
  <li className="tamb-card__row" data-selected={isSelected || undefined}>
    <button
      type="button"
      className="tamb-card__row-face tamb-flight-choice"
      aria-pressed={isSelected}
      disabled={!onPick && !isSelected}
      onClick={() => !isSelected && onPick?.()}
    >
      <span className="tamb-flight-choice__mark" aria-hidden />
      <span className="tamb-card__text">
        <KitText weight="medium" truncate>
          <bdi>{label}</bdi>
        </KitText>
        {description && <CardLine>{description}</CardLine>}
      </span>
      <KitText className="tamb-card__value" weight="medium" numeric>
        {value}
      </KitText>
    </button>
  </li>
);
