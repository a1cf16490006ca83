import type { ReactElement } from 'react';
import type { CloudAgentOpenTarget } from '../../client/cloud-agents/openTarget.ts';
import { KitMenu } from '../../platform/app-kit/floating/KitMenu.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { text } from './messages.ts';

export interface CloudAgentOpenMenuProps {
  openTarget: CloudAgentOpenTarget;
  onOpen(): void;
  /** The control that opens the menu. */
  children: ReactElement;
}

export function CloudAgentOpenMenu({ openTarget, onOpen, children }: CloudAgentOpenMenuProps) {
  const say = useTranslate();
  const isWeb = openTarget === 'web';
  return (
    <KitMenu.Root>
      <KitMenu.Trigger>{children}</KitMenu.Trigger>
      <KitMenu.Content aria-label={say(text.actions)} minWidth={180} placement="bottom-end">
        <KitMenu.Item
          leading={<Icon name={isWeb ? 'globe' : 'mivren-logo'} variant={isWeb ? 'outline' : 'filled'} />}
          onSelect={onOpen}
        >
          {say(isWeb ? text.openInWeb : text.openInEditor)}
        </KitMenu.Item>
      </KitMenu.Content>
    </KitMenu.Root>
  );
}
