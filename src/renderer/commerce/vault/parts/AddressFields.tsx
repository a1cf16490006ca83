import { fieldRowsOf } from '../../../../card-formats/forms/fieldRows.ts';
import type { FormValues, UserFormField } from '../../../../card-formats/forms/userForm.ts';
import { AddressContext } from '../../forms/address/addressContext.ts';
import type { useAddresses } from '../../forms/address/useAddresses.ts';
import { FormField } from '../../forms/controls/FormField.tsx';

interface AddressFieldsProps {
  fields: readonly UserFormField[];
  values: FormValues;
  addresses: ReturnType<typeof useAddresses>;
  canAct: boolean;
  /** By field id. */
  errors: ReadonlyMap<string, string>;
}

export const AddressFields = ({ fields, values, addresses, canAct, errors }: AddressFieldsProps) => (
  <AddressContext value={addresses.controls}>
    {fieldRowsOf(fields).map((row) => (
      <div key={row[0].id} className="tamb-form-row">
        {row.map((field) => (
          <FormField
            key={field.id}
            field={field}
            fields={fields}
            value={values[field.id] ?? ''}
            error={errors.get(field.id)}
            canAct={canAct}
            onValueChange={addresses.assistant.change}
          />
        ))}
      </div>
    ))}
  </AddressContext>
);
