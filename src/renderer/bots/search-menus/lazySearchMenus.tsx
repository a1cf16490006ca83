import { useState } from 'react';
import { lazyModule } from '../../platform/lazyModule.tsx';
import type { ItemSearchMenuProps, PeopleSearchMenuProps } from './liveSearchMenus.tsx';
import type { ListedPerson } from './PersonRow.tsx';

const liveMenus = lazyModule(() => import('./liveSearchMenus.tsx'));

/** Until the menu's code is there its trigger stands alone, and a press on it is remembered. */
function useLiveMenus(trigger: ItemSearchMenuProps<never>['trigger']) {
  const [wasPressed, setPressed] = useState(false);
  const standIn = (
    <span role="presentation" onClick={() => setPressed(true)}>
      {trigger}
    </span>
  );
  return { menus: liveMenus.useModule(), wasPressed, standIn };
}

export function LazyItemSearchMenu<Item>(props: ItemSearchMenuProps<Item>) {
  const { menus, wasPressed, standIn } = useLiveMenus(props.trigger);
  return menus ? <menus.ItemSearchMenuLive {...props} defaultOpen={wasPressed} /> : standIn;
}

export function LazyPeopleSearchMenu<Person extends ListedPerson>(props: PeopleSearchMenuProps<Person>) {
  const { menus, wasPressed, standIn } = useLiveMenus(props.trigger);
  return menus ? <menus.PeopleSearchMenuLive {...props} defaultOpen={wasPressed} /> : standIn;
}
