import { Menu as Primitive } from '@base-ui/react/menu';
import { type ReactNode, useContext } from 'react';
import { Icon } from '../icon/Icon.tsx';
import { Text } from '../text/Text.tsx';
import { isShown, RowLayout } from './RowLayout.tsx';
import { SheetHostContext } from './sheetHost.ts';
import { type RowProps, useRow } from './useRow.tsx';

export interface SubMenuTriggerProps extends Omit<RowProps, 'closeOnSelect' | 'description'> {
  openOnHover?: boolean;
  delay?: number;
  closeDelay?: number;
}

export function SubMenuTrigger({
  openOnHover = true,
  delay = 0,
  closeDelay,
  trailing,
  ...props
}: SubMenuTriggerProps) {
  const { menu, element, content } = useRow('Menu.SubMenuTrigger', 'choice', props);
  const { closeOnClick: _, ...attributes } = element;
  const isSheet = useContext(SheetHostContext) !== null;
  return (
    <Primitive.SubmenuTrigger
      {...attributes}
      openOnHover={openOnHover && !isSheet}
      {...{ delay, closeDelay }}
      data-component="menu-submenu-trigger"
      onClick={(event) => {
        if (!menu.allowActivation()) event.preventBaseUIHandler();
      }}
    >
      <RowLayout
        {...content}
        trailingKind={isShown(trailing) ? 'value' : undefined}
        trailing={<SubmenuTrailing metadata={trailing} />}
      />
    </Primitive.SubmenuTrigger>
  );
}

/** The chevron of a row that opens a submenu, after what is chosen there. */
export const SubmenuTrailing = ({ metadata }: { metadata: ReactNode }) => (
  <span className="ui-menu__submenu-trailing" data-component="menu-submenu-trailing">
    {isShown(metadata) && (
      <span data-component="menu-submenu-trailing-metadata">
        {typeof metadata === 'string' || typeof metadata === 'number' ? (
          <Text color="tertiary" truncate title={String(metadata)}>
            {metadata}
          </Text>
        ) : (
          metadata
        )}
      </span>
    )}
    {/* Turns round by itself where text runs from right to left. */}
    <Icon name="chevron-right" color="tertiary" />
  </span>
);
