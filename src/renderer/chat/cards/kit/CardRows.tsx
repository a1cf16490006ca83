import { Children, type MouseEvent, type ReactNode } from 'react';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { CardLine } from './CardFrame.tsx';

export const CardRows = ({ label, children }: { label?: string; children: ReactNode }) => (
  <ul className="tamb-card__rows" aria-label={label}>
    {children}
  </ul>
);

export interface CardRowProps {
  /** A `KitTile`, a mark of that size, or a `CardPicture`. */
  leading?: ReactNode;
  title: ReactNode;
  /** Each on one line under the title. Absent ones are left out. */
  lines?: readonly ReactNode[];
  /** Stands at the far end, such as a price. */
  value?: ReactNode;
  valueNote?: ReactNode;
  /** A control of its own, beside what can be pressed. */
  trailing?: ReactNode;
  /** Makes the row a button. */
  onPress?(event: MouseEvent<HTMLButtonElement>): void;
}

export function CardRow({ leading, title, lines, value, valueNote, trailing, onPress }: CardRowProps) {
  const face = (
    <>
      {leading}
      <span className="tamb-card__text">
        <KitText weight="medium" truncate>
          <bdi>{title}</bdi>
        </KitText>
        {Children.map(lines, (line) => line && <CardLine>{line}</CardLine>)}
      </span>
      {(value || valueNote) && (
        <span className="tamb-card__value">
          <KitText weight="medium" numeric truncate>
            {value}
          </KitText>
          {valueNote && <CardLine>{valueNote}</CardLine>}
        </span>
      )}
    </>
  );
  return (
    <li className="tamb-card__row">
      {onPress ? (
        <button type="button" className="tamb-card__row-face" onClick={onPress}>
          {face}
        </button>
      ) : (
        <div className="tamb-card__row-face">{face}</div>
      )}
      {trailing && <div className="tamb-card__row-trailing">{trailing}</div>}
    </li>
  );
}
