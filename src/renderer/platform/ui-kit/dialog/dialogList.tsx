import { createContext, type ReactNode, useContext } from 'react';
import type { RootStyle } from '../styling/composeStyle.ts';
import './dialogList.css';
import { ScrollArea } from '../scroll-area/ScrollArea.tsx';

const IsSelectable = createContext(false);

export interface DialogListProps {
  children: ReactNode;
  rootStyle?: RootStyle;
  /** Whether the user chooses one of the rows. */
  selectable?: boolean;
  'aria-label'?: string;
  'aria-labelledby'?: string;
}

export const DialogList = ({ children, selectable = false, ...props }: DialogListProps) => (
  <ScrollArea {...props} className="ui-dialog-list" role={selectable ? 'listbox' : undefined}>
    <IsSelectable value={selectable}>
      <ul role={selectable ? 'presentation' : undefined}>{children}</ul>
    </IsSelectable>
  </ScrollArea>
);

export interface DialogListRowProps {
  icon?: ReactNode;
  label: ReactNode;
  trailing?: ReactNode;
  selected?: boolean;
  /** The label may take several lines. */
  multiline?: boolean;
  onClick?: () => void;
  disabled?: boolean;
}

export function DialogListRow({
  icon,
  label,
  trailing,
  selected = false,
  multiline = false,
  onClick,
  disabled = false,
}: DialogListRowProps) {
  const isOption = useContext(IsSelectable) && onClick !== undefined;
  const look = {
    className: 'ui-dialog-list-row',
    'data-multiline': multiline ? '' : undefined,
    'data-selected': selected ? '' : undefined,
  };
  const content = (
    <>
      {icon && <span className="ui-dialog-list-row__icon">{icon}</span>}
      <span className="ui-dialog-list-row__label">{label}</span>
      {trailing && <span className="ui-dialog-list-row__trailing">{trailing}</span>}
    </>
  );
  if (!onClick) {
    return (
      <li>
        <div {...look}>{content}</div>
      </li>
    );
  }
  const option = isOption && ({ role: 'option', 'aria-selected': selected } as const);
  return (
    <li role={isOption ? 'presentation' : undefined}>
      <button type="button" {...look} {...option} disabled={disabled} onClick={onClick}>
        {content}
      </button>
    </li>
  );
}
