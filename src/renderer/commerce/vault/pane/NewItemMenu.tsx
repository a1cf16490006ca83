import { KitMenu } from '../../../platform/app-kit/floating/KitMenu.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import type { VaultKind } from '../list/listModel.ts';
import { text } from './messages.ts';

const TYPES = [
  { id: 'login', icon: 'key', label: text.login },
  { id: 'card', icon: 'credit-card', label: text.card },
  { id: 'contact', icon: 'person', label: text.contact },
] as const;

interface NewItemMenuProps {
  /** Some accounts keep no cards. */
  hasCards: boolean;
  disabled: boolean;
  onPick(kind: VaultKind): void;
  onImport(): void;
}

export function NewItemMenu({ hasCards, disabled, onPick, onImport }: NewItemMenuProps) {
  const say = useTranslate();
  return (
    <KitMenu.Root>
      <KitMenu.Trigger>
        <Button variant="primary" size="lg" trailingIcon="chevron-down" disabled={disabled}>
          {say(text.newItem)}
        </Button>
      </KitMenu.Trigger>
      <KitMenu.Content placement="bottom-end" aria-label={say(text.newItem)}>
        <KitMenu.Section>
          {TYPES.filter(({ id }) => hasCards || id !== 'card').map(({ id, icon, label }) => (
            <KitMenu.Item key={id} leading={<Icon name={icon} />} onSelect={() => onPick(id)}>
              {say(label)}
            </KitMenu.Item>
          ))}
        </KitMenu.Section>
        <KitMenu.Section>
          <KitMenu.Item leading={<Icon name="file-text" />} onSelect={onImport}>
            {say(text.import)}
          </KitMenu.Item>
        </KitMenu.Section>
      </KitMenu.Content>
    </KitMenu.Root>
  );
}
