import type { ReactNode } from 'react';
import { KitField } from '../../../platform/app-kit/fields/KitField.tsx';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { type FieldInputProps, InputGroup } from '../../../platform/ui-kit/fields/InputGroup.tsx';
import { useButtonStops } from '../../../platform/ui-kit/fields/useButtonStops.ts';

interface RepeatedFieldProps {
  label: string;
  addLabel: string;
  removeLabel: string;
  /** At least one, which may be blank. */
  values: readonly string[];
  /** By their index. */
  errors?: ReadonlyMap<number, string>;
  isRequired?: boolean;
  disabled: boolean;
  input: Pick<FieldInputProps, 'inputMode' | 'maxLength' | 'placeholder' | 'autoComplete'>;
  leading?: (value: string) => ReactNode;
  onChange(values: string[]): void;
}

/** A field that may hold several values, such as a login's websites. */
export function RepeatedField({
  label,
  addLabel,
  removeLabel,
  values,
  errors,
  isRequired,
  disabled,
  input,
  leading,
  onChange,
}: RepeatedFieldProps) {
  const { buttonTabIndex, stopHandlers } = useButtonStops();
  return (
    <div className="tamb-vault-repeated" {...stopHandlers}>
      {values.map((value, place) => (
        // A value has no identity but its place.
        <KitField key={place} label={label} error={errors?.get(place)} isRequired={isRequired && place === 0}>
          {(control) => (
            <InputGroup.Root disabled={disabled}>
              {leading?.(value)}
              <InputGroup.Input
                {...control}
                autoComplete="off"
                spellCheck={false}
                dir="ltr"
                {...input}
                // The one that was just added.
                autoFocus={place > 0 && value === ''}
                value={value}
                onChange={({ target }) => onChange(values.with(place, target.value))}
              />
              {values.length > 1 && (
                <InputGroup.IconButton
                  type="button"
                  variant="ghost"
                  icon="x"
                  aria-label={removeLabel}
                  onClick={({ detail, currentTarget }) => {
                    // The next value's button takes this place, and the space bar would press that as well.
                    if (detail > 0) currentTarget.blur();
                    onChange(values.toSpliced(place, 1));
                  }}
                />
              )}
            </InputGroup.Root>
          )}
        </KitField>
      ))}
      {values.every((value) => value.trim() !== '') && (
        <Button
          type="button"
          size="xs"
          variant="ghost"
          leadingIcon="plus"
          tabIndex={buttonTabIndex}
          disabled={disabled}
          onClick={() => onChange([...values, ''])}
        >
          {addLabel}
        </Button>
      )}
    </div>
  );
}
