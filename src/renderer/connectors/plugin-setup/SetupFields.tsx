import { useState } from 'react';
import type { PluginInstallField } from '../../../contracts/host/connectors.ts';
import { numberTextOf, plainNumberOf } from '../../../foundation/model/payments/amountText.ts';
import { useTypedForm } from '../../client/answers/useTypedForm.ts';
import { type FieldControl, KitField } from '../../platform/app-kit/fields/KitField.tsx';
import { KitInput } from '../../platform/app-kit/fields/KitInput.tsx';
import { KitSecretInput } from '../../platform/app-kit/fields/KitSecretInput.tsx';
import { KitSelect } from '../../platform/app-kit/fields/KitSelect.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { homeLocaleOf } from '../../platform/messages/homeLocale.ts';
import { useTexts, useTranslate } from '../../platform/messages/useTranslate.ts';
import { Checkbox } from '../../platform/ui-kit/choices/Checkbox.tsx';
import { text } from './messages.ts';
import { keyOfOption, type RawSetupValues } from './setupValues.ts';
import './setupDialog.css';

const initialValueOf = ({ type, options, defaultValue }: PluginInstallField, locale: string) => {
  if (type === 'boolean') return defaultValue === true;
  if (defaultValue === undefined || typeof defaultValue === 'boolean') return '';
  if (options) return keyOfOption(defaultValue);
  return typeof defaultValue === 'number' ? numberTextOf(defaultValue, locale) : defaultValue;
};

const isFigure = ({ type, options }: PluginInstallField) => type === 'number' && !options;

interface StoredSetup {
  /** Names the form, as in `useTypedForm`. */
  place: string;
  configuredKeys: readonly string[];
  /** What is stored isn't known here, and a default must not take its place. */
  isStored: boolean;
}

/** What is typed for a plugin's variables. `read` gives nothing while a value is missing, and shows which one. */
export function useSetupFields(
  fields: readonly PluginInstallField[],
  { place, configuredKeys, isStored: startsStored }: StoredSetup,
) {
  const texts = useTexts();
  const { say } = texts;
  const locale = homeLocaleOf(texts.locale);
  // A draft for a new setup holds defaults, which must not come back over a stored setup.
  const [kind] = useState(startsStored ? 'stored' : 'new');
  const [values, setValues, forget, isTyped] = useTypedForm<RawSetupValues>(`${place}:${kind}`, () =>
    startsStored ? {} : Object.fromEntries(fields.map((field) => [field.key, initialValueOf(field, locale)])),
  );
  const [isChecked, setChecked] = useState(false);
  const isStored = ({ key }: PluginInstallField) => configuredKeys.includes(key);

  const problemOf = (field: PluginInstallField): string | undefined => {
    const value = values[field.key];
    if (field.type === 'boolean') return undefined;
    const typed = typeof value === 'string' ? value.trim() : '';
    if (typed === '') return field.isRequired && !isStored(field) ? say(text.fieldRequired) : undefined;
    return isFigure(field) && plainNumberOf(typed, locale) === undefined ? say(text.fieldNumber) : undefined;
  };
  return {
    forget,
    isTyped,
    read(): RawSetupValues | null {
      setChecked(true);
      if (fields.some(problemOf)) return null;
      const figures = fields
        .filter(isFigure)
        .map(({ key }) => [key, plainNumberOf(String(values[key]), locale)]);
      return { ...values, ...Object.fromEntries(figures) };
    },
    fields: fields.map((field) => ({
      field,
      value: values[field.key],
      isStored: isStored(field),
      problem: isChecked ? problemOf(field) : undefined,
      onChange: (value: string | boolean) => setValues((before) => ({ ...before, [field.key]: value })),
    })),
  };
}

interface SetupFieldsProps {
  setup: ReturnType<typeof useSetupFields>;
  isDisabled: boolean;
  /** Variables that no field can hold. */
  unsupportedKeys: readonly string[] | undefined;
}

export function SetupFields({ setup, isDisabled, unsupportedKeys }: SetupFieldsProps) {
  const say = useTranslate();
  return (
    <>
      {setup.fields.map((field) => (
        <SetupField key={field.field.key} {...field} isDisabled={isDisabled} />
      ))}
      {unsupportedKeys && (
        <KitText as="p" level="label" color="tertiary">
          {say(text.unsupportedFields, { keys: unsupportedKeys.join(', ') })}
        </KitText>
      )}
    </>
  );
}

interface SetupFieldProps {
  field: PluginInstallField;
  value: RawSetupValues[string];
  isStored: boolean;
  isDisabled: boolean;
  problem: string | undefined;
  onChange(value: string | boolean): void;
}

function SetupField({ field, value, isStored, isDisabled, problem, onChange }: SetupFieldProps) {
  const say = useTranslate();
  const { type, label, isRequired, hint, options, placeholder, isSecret } = field;
  if (type === 'boolean')
    return (
      <label className="tamb-plugin-setup__flag">
        <Checkbox
          checked={value === true}
          indeterminate={value === undefined && isStored}
          disabled={isDisabled}
          onCheckedChange={onChange}
        />
        {label}
      </label>
    );
  const typed = typeof value === 'string' ? value : '';
  const draw = (control: FieldControl) => {
    // A disabled field would lose the focus, and with it what the user types after a failed save.
    const common = { ...control, readOnly: isDisabled, placeholder: isStored ? '' : placeholder };
    if (options)
      return (
        <KitSelect
          choosesByTab
          value={typed || null}
          options={options.map((option) => ({ value: keyOfOption(option), label: String(option) }))}
          disabled={isDisabled}
          aria-label={label}
          onValueChange={(next) => onChange(next ?? '')}
        />
      );
    if (isSecret) return <KitSecretInput {...common} secret={typed} onSecretChange={onChange} />;
    return (
      <KitInput
        {...common}
        inputMode={type === 'number' ? 'decimal' : undefined}
        spellCheck={false}
        value={typed}
        onChange={(event) => onChange(event.target.value)}
      />
    );
  };
  return (
    <KitField
      label={label}
      isRequired={isRequired}
      requirementMarker="optional"
      hint={isStored ? say(text.fieldStored) : hint}
      error={problem}
    >
      {draw}
    </KitField>
  );
}
