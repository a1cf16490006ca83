import type { ReactNode, Ref } from 'react';
import './KitListItem.css';
import { RowFace } from './RowFace.tsx';

export interface KitListItemProps {
  label: ReactNode;
  description?: ReactNode;
  leading?: ReactNode;
  trailing?: ReactNode;
  /** When the words in the row don't say enough by themselves. */
  accessibleName?: string;
  /** One choice of several, in a listbox. */
  selected?: boolean;
  /** Can be switched on and off by itself. */
  pressed?: boolean;
  disabled?: boolean;
  onClick?: () => void;
  ref?: Ref<HTMLButtonElement & HTMLDivElement>;
  [mark: `data-${string}`]: string | undefined;
}

/** A row that can be chosen or opened as a whole. Without a handler it only shows something. */
export function KitListItem({
  label,
  description,
  leading,
  trailing,
  accessibleName,
  selected,
  pressed,
  disabled,
  onClick,
  ref,
  ...marks
}: KitListItemProps) {
  const row = {
    ...marks,
    ref,
    className: 'tamb-kit-list-row',
    'aria-label': accessibleName,
    ...(selected !== undefined && ({ role: 'option', 'aria-selected': selected } as const)),
  };
  const face = <RowFace leading={leading} title={label} detail={description} trailing={trailing} />;
  if (!onClick) return <div {...row}>{face}</div>;
  return (
    <button type="button" {...row} aria-pressed={pressed} disabled={disabled} onClick={onClick}>
      {face}
    </button>
  );
}

export interface KitListRowProps {
  title: ReactNode;
  subtitle?: ReactNode;
  thumb?: ReactNode;
  /** At the end of the row, such as a price. */
  value?: ReactNode;
  onOpen?: () => void;
}

/** Something with a picture of its own, such as a product. */
export const KitListRow = ({ title, subtitle, thumb, value, onOpen }: KitListRowProps) => (
  <KitListItem
    label={title}
    description={subtitle}
    leading={thumb && <span className="tamb-kit-list-row__thumb">{thumb}</span>}
    trailing={value}
    onClick={onOpen}
  />
);
