import type { ReactNode } from 'react';
import { useTranslate } from '../../messages/useTranslate.ts';
import { Button, type ButtonProps } from './Button.tsx';
import { Menu } from '../menu/Menu.tsx';
import { text } from '../messages.ts';
import './SplitButton.css';

interface Choice {
  value: string;
  label: ReactNode;
  description?: ReactNode;
  disabled?: boolean;
}

interface Action {
  label: string;
  description?: ReactNode;
  disabled?: boolean;
  onSelect: () => void;
}

interface MenuContent {
  /** Lets the user choose what the button does, if there are several ways. */
  choices?: { options: readonly Choice[]; value: string; onChange: (value: string) => void };
  /** Further actions in the menu. */
  items?: readonly Action[];
}

export interface SplitButtonProps
  extends MenuContent,
    Pick<
      ButtonProps,
      'variant' | 'tone' | 'disabled' | 'leadingIcon' | 'isPending' | 'onClick' | 'ref' | 'children'
    > {
  size?: 'sm' | 'md' | 'lg';
  /** Names the button that opens the menu. */
  menuLabel?: string;
}

const splitButtonHasMenu = ({ choices, items }: MenuContent): boolean =>
  Boolean(choices?.options.length || items?.length);

/** A button for one action, with related actions in a menu beside it. */
export function SplitButton({ choices, items, size = 'md', menuLabel, ...button }: SplitButtonProps) {
  const say = useTranslate();
  const { variant, tone, disabled } = button;
  const main = <Button {...button} size={size} />;
  if (!splitButtonHasMenu({ choices, items })) return main;
  const label = menuLabel ?? say(text.moreChoices);
  return (
    <span className="ui-split-button" data-size={size}>
      {main}
      <Menu.Root>
        <Menu.DetachedTrigger>
          <Button {...{ variant, tone, size, disabled }} aria-label={label} leadingIcon="chevron-down" />
        </Menu.DetachedTrigger>
        <Menu.Content
          aria-label={label}
          placement="bottom-end"
          maxWidth="min(260px, var(--available-width))"
          maxHeight="min(400px, var(--available-height))"
        >
          {choices && (
            <Menu.RadioGroup value={choices.value} onValueChange={choices.onChange}>
              {choices.options.map(({ value, disabled: isOff, ...option }) => (
                <Menu.RadioItem key={value} value={value} disabled={isOff} closeOnSelect>
                  <WrappingText {...option} />
                </Menu.RadioItem>
              ))}
            </Menu.RadioGroup>
          )}
          {choices && items && <Menu.Divider />}
          {items?.map(({ disabled: isOff = false, onSelect, ...item }) => (
            <Menu.Item key={item.label} disabled={isOff} onSelect={onSelect}>
              <WrappingText {...item} />
            </Menu.Item>
          ))}
        </Menu.Content>
      </Menu.Root>
    </span>
  );
}

const WrappingText = ({ label, description }: { label: ReactNode; description?: ReactNode }) => (
  <span className="ui-split-button__text">
    {label}
    {description && <span className="ui-menu__note">{description}</span>}
  </span>
);
