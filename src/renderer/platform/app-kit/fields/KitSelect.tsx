import type { CSSProperties } from 'react';
import type { RootStyle } from '../../ui-kit/styling/composeStyle.ts';
import { Select, type SelectProps } from '../../ui-kit/select/Select.tsx';
import { SelectTriggerFace, type SelectTriggerFaceProps } from '../../ui-kit/select/SelectTriggerFace.tsx';
import './KitSelect.css';

/** A long label is cut at its end, and doesn't widen the popup. */
const valueStyle: CSSProperties = { textAlign: 'start' };
const popupStyle: RootStyle = { maxWidth: 360 };

export type KitSelectProps<Value> = SelectProps<Value>;

/** A select whose value can be read in full when there is no room for it. */
export function KitSelect<Value>({ contentStyle, labelStyle, rootStyle, ...props }: KitSelectProps<Value>) {
  return (
    <span className="tamb-kit-select" title={titleOf(props)}>
      <Select.Root
        {...props}
        contentStyle={[popupStyle, contentStyle]}
        labelStyle={{ ...valueStyle, ...labelStyle }}
        rootStyle={rootStyle}
      />
    </span>
  );
}

function titleOf<Value>({ value, options, itemToStringLabel }: KitSelectProps<Value>): string | undefined {
  if (value === undefined || value === null) return undefined;
  const label = itemToStringLabel
    ? itemToStringLabel(value)
    : options.find((option) => option.value === value)?.label;
  return typeof label === 'string' ? label : undefined;
}

/** Looks like a select, for a control that opens in another way. */
export const KitSelectTrigger = ({ labelStyle, ...props }: SelectTriggerFaceProps) => (
  <SelectTriggerFace {...props} labelStyle={{ ...valueStyle, ...labelStyle }} />
);
