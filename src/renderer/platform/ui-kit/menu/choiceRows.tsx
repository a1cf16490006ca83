import { Menu as Primitive } from '@base-ui/react/menu';
import { createContext, type ReactNode, useContext, useRef } from 'react';
import { CheckboxVisual } from '../choices/Checkbox.tsx';
import { Icon } from '../icon/Icon.tsx';
import { RadioVisual } from '../choices/Radio.tsx';
import { SwitchVisual } from '../choices/Switch.tsx';
import { useControllableState } from '../state/useControllableState.ts';
import { RowLayout } from './RowLayout.tsx';
import type { PrimitiveClick } from './selection.ts';
import { type RowProps, useRow } from './useRow.tsx';

interface ChoiceProps extends RowProps {
  indicatorPosition?: 'leading' | 'trailing';
}

export interface MenuCheckboxItemProps extends ChoiceProps {
  checked?: boolean;
  defaultChecked?: boolean;
  onChange?: (isChecked: boolean, change: Primitive.CheckboxItem.ChangeEventDetails) => void;
  indicator?: 'checkbox' | 'switch';
  /** The name of the part that is built on this one, for its usage errors. */
  part?: string;
}

export function MenuCheckboxItem({
  checked,
  defaultChecked = false,
  onChange,
  indicator = 'checkbox',
  indicatorPosition = indicator === 'switch' ? 'trailing' : 'leading',
  part = 'Menu.CheckboxItem',
  ...props
}: MenuCheckboxItemProps) {
  const { element, content, withTooltip, gateClick, refuseClick } = useChoice(part, props);
  const [isChecked, setIsChecked] = useControllableState(checked, defaultChecked, undefined, part);
  const isSwitch = indicator === 'switch';
  const Visual = isSwitch ? SwitchVisual : CheckboxVisual;
  const picture = <Visual size="sm" checked={isChecked} disabled={props.disabled} />;
  return withTooltip(
    <Primitive.CheckboxItem
      {...element}
      data-component={isSwitch ? 'menu-toggle-row' : 'menu-row'}
      checked={isChecked}
      onClick={gateClick}
      onCheckedChange={(next, change) => {
        onChange?.(next, change);
        if (change.isCanceled) refuseClick();
        else setIsChecked(next);
      }}
    >
      <RowLayout
        {...content}
        {...placeIndicator(picture, indicatorPosition, content.trailing)}
        trailingKind={isSwitch && indicatorPosition === 'trailing' ? 'switch' : undefined}
      />
    </Primitive.CheckboxItem>,
  );
}

interface RadioGroupState {
  value: unknown;
  indicator: 'radio' | 'check';
}

const RadioGroupContext = createContext<RadioGroupState>({ value: undefined, indicator: 'check' });

export interface MenuRadioGroupProps
  extends Omit<Primitive.RadioGroup.Props, 'className' | 'style' | 'render' | 'ref'> {
  indicator?: 'radio' | 'check';
}

export function MenuRadioGroup({
  value,
  defaultValue,
  onValueChange,
  indicator = 'check',
  ...props
}: MenuRadioGroupProps) {
  const [chosen, setChosen] = useControllableState<unknown>(
    value,
    defaultValue,
    undefined,
    'Menu.RadioGroup',
  );
  return (
    <RadioGroupContext value={{ value: chosen, indicator }}>
      <Primitive.RadioGroup
        {...props}
        value={chosen}
        onValueChange={(next, change) => {
          onValueChange?.(next, change);
          if (!change.isCanceled) setChosen(next);
        }}
      />
    </RadioGroupContext>
  );
}

export interface MenuRadioItemProps extends ChoiceProps {
  value: unknown;
}

export function MenuRadioItem({ value, indicatorPosition, ...props }: MenuRadioItemProps) {
  const { element, content, withTooltip, gateClick } = useChoice('Menu.RadioItem', props);
  const group = useContext(RadioGroupContext);
  const isChosen = Object.is(value, group.value);
  const isRadio = group.indicator === 'radio';
  const picture = isRadio ? (
    <RadioVisual size="sm" checked={isChosen} disabled={props.disabled} />
  ) : (
    isChosen && <Icon name="check" />
  );
  const position = indicatorPosition ?? (isRadio ? 'leading' : 'trailing');
  return withTooltip(
    <Primitive.RadioItem {...element} value={value} onClick={gateClick}>
      <RowLayout {...content} {...placeIndicator(picture, position, content.trailing)} />
    </Primitive.RadioItem>,
  );
}

/** A change that is refused must leave the menu open too, so its click is remembered. */
function useChoice(part: string, props: RowProps) {
  const row = useRow(part, 'choice', props);
  const lastClick = useRef<PrimitiveClick>(null);
  return {
    ...row,
    gateClick(click: PrimitiveClick) {
      lastClick.current = click;
      if (!row.menu.allowActivation()) click.preventBaseUIHandler();
    },
    refuseClick: () => lastClick.current?.preventBaseUIHandler(),
  };
}

const placeIndicator = (picture: ReactNode, position: 'leading' | 'trailing', trailing: ReactNode) =>
  position === 'leading'
    ? { indicator: picture }
    : {
        trailing: (
          <>
            {trailing}
            {picture}
          </>
        ),
      };
