import { Select as Primitive } from '@base-ui/react/select';
import { useRequiredContext } from '../state/requiredContext.ts';
import { SelectContext } from './selectContext.ts';
import { SelectTriggerFace } from './SelectTriggerFace.tsx';

export function SelectTrigger() {
  const select = useRequiredContext(SelectContext, 'Select.Trigger', 'Select.Root');
  const { variant, size, shape, frame, hug, hideChevron } = select;
  const { leading, trailing, placeholder, labelStyle, rootStyle } = select;
  const face = (
    <SelectTriggerFace
      {...{ variant, size, shape, frame, hug, hideChevron }}
      {...{ leading, trailing, placeholder, labelStyle, rootStyle }}
    />
  );
  return (
    <Primitive.Trigger
      ref={select.trigger}
      className={select.className}
      disabled={select.disabled}
      id={select.id}
      {...(select.ariaLabel && { 'aria-label': select.ariaLabel })}
      {...(select.ariaLabelledBy && { 'aria-labelledby': select.ariaLabelledBy })}
      render={select.renderTrigger ?? face}
    >
      {select.hasValue ? <Primitive.Value /> : undefined}
    </Primitive.Trigger>
  );
}
