import type { KeyboardEvent } from 'react';
import { useClient } from '../../client/useClient.tsx';
import { hotkeyText } from '../../platform/input/hotkeyText.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { Tooltip } from '../../platform/ui-kit/floating/Tooltip.tsx';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { Kbd } from '../../platform/ui-kit/text/Kbd.tsx';
import { PALETTE_HOTKEY } from '../palette/paletteState.ts';
import { text } from './messages.ts';

interface SearchProps {
  /** Gets what the user has begun to type. */
  onOpenSearch(query?: string): void;
}

/** The control looks like a field, so a letter typed on it begins the search. */
const opening = ({ onOpenSearch }: SearchProps) => ({
  className: 'tamb-agents-sidebar__search',
  onClick: () => onOpenSearch(),
  onKeyDown(event: KeyboardEvent) {
    if (!/^\S$/u.test(event.key) || event.ctrlKey || event.metaKey || event.altKey) return;
    event.preventDefault();
    onOpenSearch(event.key);
  },
});

export function SidebarSearchButton(props: SearchProps) {
  const label = useTranslate()(text.search);
  return (
    <Tooltip content={label} placement="right">
      <IconButton icon="search" variant="ghost" size="lg" aria-label={label} {...opening(props)} />
    </Tooltip>
  );
}

export function SidebarSearchBar(props: SearchProps) {
  const say = useTranslate();
  const isMac = useClient().desktop.initialEnvironment.platform === 'mac';
  return (
    <button type="button" {...opening(props)}>
      <Icon name="search" />
      {say(text.search)}
      <Kbd shortcut={hotkeyText(PALETTE_HOTKEY, isMac, say)} variant="bare" />
    </button>
  );
}
