import { KitMenu } from '../../../platform/app-kit/floating/KitMenu.tsx';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import type { IconName } from '../../../platform/ui-kit/icon/namedIcons.ts';
import type { MenuItemProps } from '../../../platform/ui-kit/menu/rows.tsx';

export const ActionItem = ({ icon, ...props }: MenuItemProps & { icon: IconName }) => (
  <KitMenu.Item leading={<Icon name={icon} />} {...props} />
);
