import type { ReactNode } from 'react';
import { KitText } from '../text/KitText.tsx';
import './KitRow.css';

export interface KitRowProps {
  icon?: ReactNode;
  title: ReactNode;
  titleId?: string;
  /** The second line. */
  detail?: ReactNode;
  trailing?: ReactNode;
  /** The trailing part stays by the title where there is little room. Otherwise it goes below. */
  isTrailingPinned?: boolean;
  /** For words that others wrote, whose language isn't known. */
  copyDir?: 'auto' | 'ltr' | 'rtl';
  /** One row of a list, with the list's inset. Otherwise it fills the card that it stands in. */
  isListed?: boolean;
  /** Makes a button of the whole row. */
  onOpen?: () => void;
  [mark: `data-${string}`]: string | undefined;
}

/** A row about one thing, in a list or alone in a card. */
export function KitRow({
  icon,
  title,
  titleId,
  detail,
  trailing,
  isListed = false,
  isTrailingPinned = isListed,
  copyDir,
  onOpen,
  ...marks
}: KitRowProps) {
  const row = {
    ...marks,
    className: 'tamb-kit-row',
    'data-listed': isListed || undefined,
    'data-pinned': isTrailingPinned || undefined,
  };
  const face = (
    <>
      {icon}
      <span className="tamb-kit-row__text">
        <KitText id={titleId} weight="medium" truncate dir={copyDir}>
          {title}
        </KitText>
        {detail && (
          <KitText level="label" color="tertiary" truncate dir={copyDir}>
            {detail}
          </KitText>
        )}
      </span>
      {trailing && <span className="tamb-kit-row__trailing">{trailing}</span>}
    </>
  );
  if (!onOpen) return <div {...row}>{face}</div>;
  return (
    <button type="button" {...row} onClick={onOpen}>
      {face}
    </button>
  );
}
