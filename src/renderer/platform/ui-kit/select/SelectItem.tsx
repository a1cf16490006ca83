import { Select as Primitive } from '@base-ui/react/select';
import { useId } from 'react';
import { PreviewCard } from '../floating/PreviewCard.tsx';
import { Icon } from '../icon/Icon.tsx';
import '../menu/menuRow.css';
import { Text } from '../text/Text.tsx';
import './Select.css';
import type { SelectOption } from './selectContext.ts';

export function SelectItem({ option }: { option: SelectOption }) {
  const id = useId();
  const { label, labelMeta, description, leading, trailing, tooltip } = option;
  const labelId = `${id}-label`;
  const descriptionId = `${id}-description`;
  const indicator = (
    <Primitive.ItemIndicator className="ui-menu__trailing" data-component="select-item-indicator">
      <Icon name="check" color="primary" />
    </Primitive.ItemIndicator>
  );
  const item = (
    <Primitive.Item
      className="ui-menu__row"
      value={option.value}
      disabled={option.disabled}
      label={typeof label === 'string' ? label : undefined}
      data-component="select-item"
      {...(description && {
        'data-has-description': '',
        'aria-labelledby': labelId,
        'aria-describedby': descriptionId,
      })}
    >
      {leading && <span className="ui-menu__leading">{leading}</span>}
      <span className="ui-menu__content">
        <span className="ui-menu__label ui-select__label">
          <Primitive.ItemText id={labelId} render={<span />}>
            {label}
          </Primitive.ItemText>
          {labelMeta && <Text color="tertiary">{labelMeta}</Text>}
        </span>
        {description && (
          <span className="ui-menu__note" data-component="select-item-description" id={descriptionId}>
            {description}
          </span>
        )}
      </span>
      {trailing ? (
        <span className="ui-menu__trailing" data-component="select-item-end">
          {trailing}
          {indicator}
        </span>
      ) : (
        indicator
      )}
    </Primitive.Item>
  );
  if (!tooltip) return item;
  return (
    <PreviewCard
      content={tooltip}
      placement="right"
      sameAxisOnly
      offset={6}
      openDelay={option.tooltipOpenDelay ?? 0}
      // With a shorter delay, the card would flicker while the pointer moves from one option to the next.
      closeDelay={Math.max(option.tooltipCloseDelay ?? 0, 100)}
    >
      {item}
    </PreviewCard>
  );
}
