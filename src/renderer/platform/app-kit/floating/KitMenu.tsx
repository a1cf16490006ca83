import { useTranslate } from '../../messages/useTranslate.ts';
import { ContextMenu } from '../../ui-kit/menu/ContextMenu.tsx';
import { Menu } from '../../ui-kit/menu/Menu.tsx';
import { KitSpinner } from '../status/activity.tsx';
import { KitContextMenuSurface, KitMenuSurface } from './menuSurfaces.tsx';
import './KitMenu.css';
import { text } from '../messages.ts';

/** Stands in for rows that aren't known yet. A menu may hold nothing but rows, so this is a row that does nothing. */
function LoadingState({ label }: { label?: string }) {
  const say = useTranslate();
  return (
    <div className="tamb-kit-menu-loading" role="menuitem" aria-disabled="true" tabIndex={-1}>
      <KitSpinner size="sm" />
      {label ?? say(text.loading)}
    </div>
  );
}

export const KitMenu = { ...Menu, Trigger: Menu.DetachedTrigger, Content: KitMenuSurface, LoadingState };

export { KitMenu as DropdownMenu };

export const KitContextMenu = { ...ContextMenu, Content: KitContextMenuSurface, LoadingState };
