import { SearchMenuEmptyState, SearchMenuHeader, SearchMenuStatus } from './containers.tsx';
import { ItemAction } from './ItemAction.tsx';
import { ItemIndicator } from './ItemIndicator.tsx';
import { SearchMenuItem, SearchMenuToggleItem } from './rows.tsx';
import { SearchMenuContent } from './SearchMenuContent.tsx';
import { SearchMenuInput } from './SearchMenuInput.tsx';
import { SearchMenuList } from './SearchMenuList.tsx';
import { SearchMenuRoot } from './SearchMenuRoot.tsx';
import { SearchMenuTrigger } from './SearchMenuTrigger.tsx';
import { SubMenu } from './SubMenu.tsx';
import { SearchMenuFooter, SearchMenuSection } from './sections.tsx';
import { SubMenuContent, SubMenuSearchContent } from './submenuContents.tsx';
import { SubMenuSplitTrigger, SubMenuTrigger } from './submenuTriggers.tsx';

export const SearchMenu = {
  Root: SearchMenuRoot,
  Trigger: SearchMenuTrigger,
  Content: SearchMenuContent,
  Input: SearchMenuInput,
  List: SearchMenuList,
  Item: SearchMenuItem,
  ToggleItem: SearchMenuToggleItem,
  ItemIndicator,
  ItemAction,
  Section: SearchMenuSection,
  Footer: SearchMenuFooter,
  Header: SearchMenuHeader,
  Status: SearchMenuStatus,
  EmptyState: SearchMenuEmptyState,
  SubMenu,
  SubMenuTrigger,
  SubMenuSplitTrigger,
  SubMenuContent,
  SubMenuSearchContent,
};
