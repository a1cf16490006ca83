/** The attributes that let one sheet serve a control and its picture in a row. Each stands only while it is true. */
export function choiceMarks(
  component: 'checkbox' | 'radio' | 'switch',
  look: { size: string; variant: string; checked?: boolean; disabled?: boolean; indeterminate?: boolean },
) {
  const mark = (isOn: boolean | undefined) => (isOn ? '' : undefined);
  return {
    'data-component': component,
    'data-size': look.size,
    'data-variant': look.variant,
    'data-checked': mark(look.checked),
    'data-disabled': mark(look.disabled),
    'data-indeterminate': mark(look.indeterminate),
  };
}
