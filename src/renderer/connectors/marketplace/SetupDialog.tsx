import { type FormEvent, useState } from 'react';
import type { PluginInstallField } from '../../../contracts/host/connectors.ts';
import { KitDialogAction, KitDialogActions } from '../../platform/app-kit/dialog/actions.tsx';
import {
  KitDialog,
  KitDialogBody,
  KitDialogClose,
  KitDialogDescription,
  KitDialogHeader,
  KitDialogTitle,
} from '../../platform/app-kit/dialog/KitDialog.tsx';
import { type FieldControl, KitField } from '../../platform/app-kit/fields/KitField.tsx';
import { KitInput } from '../../platform/app-kit/fields/KitInput.tsx';
import { KitSecretInput } from '../../platform/app-kit/fields/KitSecretInput.tsx';
import { KitSelect } from '../../platform/app-kit/fields/KitSelect.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Checkbox } from '../../platform/ui-kit/choices/Checkbox.tsx';
import type { SetupForm } from './actions/useMarketplaceActions.ts';
import { useMarketplace } from './marketplaceContext.ts';
import { text } from './messages.ts';
import { keyOfOption, type RawSetupValues } from './model/setupValues.ts';
import './setupDialog.css';

const initialValueOf = ({ type, options, defaultValue }: PluginInstallField) => {
  if (type === 'boolean') return defaultValue === true;
  if (defaultValue === undefined || typeof defaultValue === 'boolean') return '';
  return options ? keyOfOption(defaultValue) : String(defaultValue);
};

/** Asks for what a plugin can't do without. */
export function SetupDialog({ form }: { form: SetupForm }) {
  const say = useTranslate();
  const { actions } = useMarketplace();
  const { entry, mode, configuredKeys } = form;
  const fields = entry.fields ?? [];
  // What is stored isn't known here, and a default must not take its place.
  const [values, setValues] = useState<RawSetupValues>(() =>
    mode === 'edit' ? {} : Object.fromEntries(fields.map((field) => [field.key, initialValueOf(field)])),
  );
  const [isChecked, setChecked] = useState(false);
  const isBusy = actions.activities.has(entry.id);
  const isStored = ({ key }: PluginInstallField) => configuredKeys.includes(key);

  const problemOf = (field: PluginInstallField): string | undefined => {
    const value = values[field.key];
    if (field.type === 'boolean') return undefined;
    const typed = typeof value === 'string' ? value.trim() : '';
    if (typed === '') return field.isRequired && !isStored(field) ? say(text.fieldRequired) : undefined;
    return field.type === 'number' && !field.options && !Number.isFinite(Number(typed))
      ? say(text.fieldNumber)
      : undefined;
  };
  const submit = (event: FormEvent) => {
    event.preventDefault();
    setChecked(true);
    if (!isBusy && !fields.some(problemOf)) void actions.submitSetup(values);
  };
  const notice = actions.notice?.kind === 'error' ? actions.notice.text : null;
  return (
    <KitDialog open variant="form" size="md" isDismissable={!isBusy} onClose={actions.closeSetup}>
      <form className="tamb-plugin-setup" onSubmit={submit} noValidate>
        <KitDialogHeader>
          <KitDialogTitle>{say(text.setUp, { name: entry.displayName })}</KitDialogTitle>
          <KitDialogDescription>{say(text.setUpLead)}</KitDialogDescription>
          <KitDialogClose disabled={isBusy} />
        </KitDialogHeader>
        <KitDialogBody>
          {fields.map((field) => (
            <SetupField
              key={field.key}
              field={field}
              value={values[field.key]}
              isStored={isStored(field)}
              isDisabled={isBusy}
              problem={isChecked ? problemOf(field) : undefined}
              onChange={(value) => setValues((before) => ({ ...before, [field.key]: value }))}
            />
          ))}
          {entry.unsupportedFieldKeys && (
            <KitText as="p" level="label" color="tertiary">
              {say(text.unsupportedFields, { keys: entry.unsupportedFieldKeys.join(', ') })}
            </KitText>
          )}
          {notice && (
            <KitText as="p" color="red" role="alert">
              {notice}
            </KitText>
          )}
        </KitDialogBody>
        <KitDialogActions layout="responsive-stack">
          <KitDialogAction variant="ghost" disabled={isBusy} onClick={actions.closeSetup}>
            {say(text.cancel)}
          </KitDialogAction>
          <KitDialogAction
            type="submit"
            variant="primary"
            isPending={isBusy}
            pendingLabel={say(mode === 'edit' ? text.saving : text.adding)}
          >
            {say(mode === 'edit' ? text.save : text.addPlugin)}
          </KitDialogAction>
        </KitDialogActions>
      </form>
    </KitDialog>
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
    const common = { ...control, disabled: isDisabled, placeholder: isStored ? '' : placeholder };
    if (options)
      return (
        <KitSelect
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
