import { Menu as Primitive } from '@base-ui/react/menu';
import type { ReactNode } from 'react';
import { isShown } from './RowLayout.tsx';

type Scope = 'menu' | 'search-menu';

export interface MenuDividerProps {
  /** Stands between parts of the popup, and so reaches from edge to edge. */
  betweenSlots?: boolean;
  hideWhenFirst?: boolean;
  scope?: Scope;
}

export const MenuDivider = ({
  betweenSlots = false,
  hideWhenFirst = true,
  scope = 'menu',
}: MenuDividerProps) => (
  <div
    className="ui-menu__divider"
    role="presentation"
    aria-hidden="true"
    data-between-slots={betweenSlots ? '' : undefined}
    data-divider-visibility={hideWhenFirst ? 'suppress-when-first' : 'always'}
    data-search-menu-section-divider={scope === 'search-menu' ? '' : undefined}
  />
);

export interface SectionHeaderProps {
  /** The label of the group, in the element that its primitive wants. */
  children: ReactNode;
  scope: Scope;
  trailing?: ReactNode;
}

export const SectionHeader = ({ children, scope, trailing }: SectionHeaderProps) => (
  <div className="ui-menu__section-header" data-scope={scope}>
    {children}
    {trailing}
  </div>
);

export interface MenuSectionProps {
  children: ReactNode;
  title?: ReactNode;
  trailing?: ReactNode;
}

/** Rows that belong together, parted from those above. */
export const MenuSection = ({ children, title, trailing }: MenuSectionProps) => (
  <>
    <MenuDivider />
    <Primitive.Group data-menu-section="">
      {isShown(title) && (
        <SectionHeader scope="menu" trailing={trailing}>
          <Primitive.GroupLabel>{title}</Primitive.GroupLabel>
        </SectionHeader>
      )}
      {children}
    </Primitive.Group>
  </>
);
