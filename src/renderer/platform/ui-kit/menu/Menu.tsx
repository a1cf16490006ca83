import { MenuCheckboxItem, MenuRadioGroup, MenuRadioItem } from './choiceRows.tsx';
import { MenuFilterInput, MenuInput } from './inputs.tsx';
import { MenuContent } from './MenuContent.tsx';
import { MenuRoot } from './MenuRoot.tsx';
import { DetachedTrigger } from './DetachedTrigger.tsx';
import { MenuItem, MenuLinkItem } from './rows.tsx';
import { MenuDivider, MenuSection } from './sections.tsx';
import { SubMenuContent } from './SubMenuContent.tsx';
import { SubMenu } from './SubMenu.tsx';
import { SubMenuTrigger } from './SubMenuTrigger.tsx';

export const Menu = {
  Root: MenuRoot,
  DetachedTrigger,
  Content: MenuContent,
  Item: MenuItem,
  LinkItem: MenuLinkItem,
  CheckboxItem: MenuCheckboxItem,
  RadioGroup: MenuRadioGroup,
  RadioItem: MenuRadioItem,
  Divider: MenuDivider,
  Section: MenuSection,
  SubMenu,
  SubMenuTrigger,
  SubMenuContent,
  Input: MenuInput,
  FilterInput: MenuFilterInput,
};
