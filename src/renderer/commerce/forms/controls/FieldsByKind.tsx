import { type Ref, useImperativeHandle, useRef } from 'react';
import type { FormValues } from '../../../../card-formats/forms/userForm.ts';
import { FormField, type FormFieldProps } from './FormField.tsx';

interface FieldsByKindProps extends Pick<FormFieldProps, 'fields' | 'canAct' | 'onValueChange'> {
  values: FormValues;
  /** What is wrong, by field id. */
  errors: ReadonlyMap<string, string>;
  /** Receives the control of the first field. */
  firstFieldRef?: Ref<HTMLElement>;
}

/** One field a row, the checkboxes last. */
export function FieldsByKind({ values, errors, firstFieldRef, ...form }: FieldsByKindProps) {
  const rows = useRef<HTMLDivElement>(null);
  useImperativeHandle(
    firstFieldRef,
    () => rows.current!.querySelector<HTMLElement>('input, select, [role="combobox"], [role="checkbox"]')!,
  );
  const ordered = form.fields.toSorted(
    (a, b) => Number(a.type === 'checkbox') - Number(b.type === 'checkbox'),
  );
  return (
    <div ref={rows} className="tamb-form-fields">
      {ordered.map((field) => (
        <FormField
          {...form}
          key={field.id}
          field={field}
          value={values[field.id] ?? ''}
          error={errors.get(field.id)}
        />
      ))}
    </div>
  );
}
