import './choiceLook.css';
import { useControlDefaults } from '../state/controlDefaults.tsx';

type ChoiceComponent = 'checkbox' | 'radio' | 'switch';

interface ChoiceLook {
  size: string;
  variant: string;
  disabled?: boolean | undefined;
}

/** For the element of a control. Its primitive adds the marks of its state. */
export function useChoiceControl(
  component: ChoiceComponent,
  { size, variant, disabled, className }: ChoiceLook & { className: string | undefined },
) {
  const defaults = useControlDefaults();
  return {
    disabled: disabled ?? defaults?.disabled,
    className: className ? `ui-${component} ${className}` : `ui-${component}`,
    'data-component': component,
    'data-size': size,
    'data-variant': variant,
  };
}

/** The same marks for a picture of the control, in a row that takes the press itself. */
export function choicePicture(
  component: ChoiceComponent,
  look: ChoiceLook & { checked?: boolean; indeterminate?: boolean },
) {
  const mark = (isOn: boolean | undefined) => (isOn ? '' : undefined);
  return {
    className: `ui-${component}`,
    'data-component': component,
    'data-size': look.size,
    'data-variant': look.variant,
    'data-checked': mark(look.checked),
    'data-disabled': mark(look.disabled),
    'data-indeterminate': mark(look.indeterminate),
    'data-visual': '',
    'aria-hidden': true,
  };
}
