import { type ReactNode, useContext } from 'react';
import type { RootStyle } from '../../ui-kit/styling/composeStyle.ts';
import { ContextMenu } from '../../ui-kit/menu/ContextMenu.tsx';
import { MenuContent, type MenuContentProps } from '../../ui-kit/menu/MenuContent.tsx';
import { MenuContext } from '../../ui-kit/menu/menuContext.ts';

/** "wide" is for rows with descriptions. */
const surfaces = { default: {}, wide: { maxWidth: 420 } } satisfies Record<string, RootStyle>;

export interface KitMenuSurfaceProps extends Omit<MenuContentProps, 'children'> {
  variant?: keyof typeof surfaces;
  children: ReactNode | ((close: () => void) => ReactNode);
}

const lookOf = ({ variant = 'default', minWidth = 200, surfaceStyle }: Partial<KitMenuSurfaceProps>) => ({
  minWidth,
  surfaceStyle: [surfaces[variant], surfaceStyle],
});

export const KitMenuSurface = ({ variant, offset = 4, children, ...props }: KitMenuSurfaceProps) => (
  <MenuContent {...props} offset={offset} {...lookOf({ ...props, variant })}>
    <Rows>{children}</Rows>
  </MenuContent>
);

export const KitContextMenuSurface = ({
  variant,
  children,
  ...props
}: Omit<KitMenuSurfaceProps, 'offset' | 'placement'>) => (
  <ContextMenu.Content {...props} {...lookOf({ ...props, variant })}>
    <Rows>{children}</Rows>
  </ContextMenu.Content>
);

function Rows({ children }: Pick<KitMenuSurfaceProps, 'children'>) {
  const menu = useContext(MenuContext);
  return typeof children === 'function' ? children(() => menu?.close()) : children;
}
