import { Radio } from '@base-ui/react/radio';
import { RadioGroup } from '@base-ui/react/radio-group';
import { type ComponentPropsWithRef, createContext, type KeyboardEvent } from 'react';
import { useControlDefaults } from '../state/controlDefaults.tsx';
import { useRequiredContext } from '../state/requiredContext.ts';
import { useControllableState } from '../state/useControllableState.ts';
import { SegmentIndicator } from './SegmentIndicator.tsx';
import './SegmentedControl.css';

interface Settings {
  variant: 'default' | 'outline' | 'compact';
  size: 'sm' | 'md' | 'lg';
  rounded: boolean;
  fullWidth: boolean;
}

const SettingsContext = createContext<Settings | null>(null);

type GroupProps<Value> = Omit<
  RadioGroup.Props<Value>,
  'value' | 'defaultValue' | 'className' | 'style' | 'render'
>;

export interface SegmentedControlProps<Value extends string> extends Partial<Settings>, GroupProps<Value> {
  value?: Value;
  defaultValue?: Value;
}

/** A few choices in a row, one of which is selected. */
export function SegmentedControl<Value extends string>({
  variant = 'default',
  size = 'md',
  rounded = false,
  fullWidth = false,
  value,
  defaultValue,
  onValueChange,
  disabled,
  onKeyDown,
  children,
  ...group
}: SegmentedControlProps<Value>) {
  const defaults = useControlDefaults();
  const [selected, setSelected] = useControllableState<Value | null>(
    value,
    defaultValue ?? null,
    undefined,
    'SegmentedControl',
  );
  const isOff = disabled ?? defaults?.disabled ?? false;
  return (
    <div
      className="ui-segmented"
      data-component="segmented-control"
      data-size={size}
      data-variant={variant}
      data-rounded={rounded || undefined}
      data-full-width={fullWidth || undefined}
    >
      <RadioGroup
        {...group}
        className="ui-segmented__track"
        data-component="segmented-control-list"
        data-disabled={isOff || undefined}
        disabled={isOff}
        value={selected}
        onValueChange={(next, details) => {
          onValueChange?.(next as Value, details);
          if (!details.isCanceled) setSelected(next);
        }}
        onKeyDown={(event) => {
          onKeyDown?.(event);
          if (!event.defaultPrevented) moveToEnd(event);
        }}
      >
        <SettingsContext value={{ variant, size, rounded, fullWidth }}>{children}</SettingsContext>
        <SegmentIndicator selected={selected} />
      </RadioGroup>
    </div>
  );
}

export interface SegmentedControlItemProps
  extends Omit<ComponentPropsWithRef<typeof Radio.Root>, 'className' | 'style' | 'render' | 'nativeButton'> {
  value: string;
}

function Item(props: SegmentedControlItemProps) {
  const settings = useRequiredContext(SettingsContext, 'SegmentedControl.Item', 'SegmentedControl');
  return (
    <Radio.Root
      {...props}
      nativeButton
      render={<button type="button" />}
      className="ui-segmented__item"
      data-component="segmented-control-item"
      data-size={settings.size}
      data-variant={settings.variant}
      data-rounded={settings.rounded || undefined}
      data-full-width={settings.fullWidth || undefined}
    />
  );
}
SegmentedControl.Item = Item;

/** Handles Home and End. The arrow keys work without it. */
function moveToEnd(event: KeyboardEvent<HTMLElement>): void {
  if (event.key !== 'Home' && event.key !== 'End') return;
  const items = event.currentTarget.querySelectorAll<HTMLElement>('[role="radio"]:not(:disabled)');
  const target = event.key === 'Home' ? items[0] : items[items.length - 1];
  event.preventDefault();
  target?.focus();
  target?.click();
}
