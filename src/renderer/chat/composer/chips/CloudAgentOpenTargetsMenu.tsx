import { KitMenu } from '../../../platform/app-kit/floating/KitMenu.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import type { IconName } from '../../../platform/ui-kit/icon/namedIcons.ts';
import { text } from '../messages.ts';

export interface CloudAgentOpenTargetsMenuProps<Target> {
  targets: readonly Target[];
  onOpen(target: Target): void;
}

/** Goes into the `KitMenu.Root` of a control that stands for a cloud agent. */
export function CloudAgentOpenTargetsMenu<Target extends { label: string; icon: IconName }>({
  targets,
  onOpen,
}: CloudAgentOpenTargetsMenuProps<Target>) {
  const say = useTranslate();
  return (
    <KitMenu.Content aria-label={say(text.openCloudAgentsIn)} minWidth={180}>
      {targets.map((target) => (
        <KitMenu.Item
          key={target.label}
          leading={<Icon name={target.icon} />}
          onSelect={() => onOpen(target)}
        >
          {target.label}
        </KitMenu.Item>
      ))}
    </KitMenu.Content>
  );
}
