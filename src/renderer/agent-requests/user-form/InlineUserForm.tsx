import { Fragment, type Ref } from 'react';
import { isSignInForm } from '../../../card-formats/forms/fieldRoles.ts';
import { fieldRowsOf } from '../../../card-formats/forms/fieldRows.ts';
import type { UserFormField } from '../../../card-formats/forms/userForm.ts';
import { AddressContext } from '../../commerce/forms/address/addressContext.ts';
import { slotOfField } from '../../commerce/forms/address/addressGroups.ts';
import { FieldsByKind } from '../../commerce/forms/controls/FieldsByKind.tsx';
import { FormField } from '../../commerce/forms/controls/FormField.tsx';
import { PhoneControl } from './PhoneControl.tsx';
import { SavedAddressPicker } from '../../commerce/forms/address/SavedAddressPicker.tsx';
import type { OpenForm } from './useOpenForm.ts';
import { VaultSave } from './VaultSave.tsx';

interface InlineUserFormProps {
  open: OpenForm;
  firstFieldRef?: Ref<HTMLElement>;
}

/** The fields of an open form. */
export function InlineUserForm({ open, firstFieldRef }: InlineUserFormProps) {
  const { fields, values, errors, canAct, onValueChange, offer } = open;
  return (
    <AddressContext value={open.addresses.controls}>
      {isSignInForm(fields) ? (
        <FieldsByKind {...{ fields, values, errors, canAct, onValueChange, firstFieldRef }} />
      ) : (
        <FieldRows open={open} />
      )}
      {offer && <VaultSave offer={offer} choices={open.choices} canAct={canAct} onChoose={open.choose} />}
    </AddressContext>
  );
}

function FieldRows({ open }: { open: OpenForm }) {
  const { groups, assistant } = open.addresses;
  const address = groups.find((group) => group['address-line1']);
  const firstOfAddress = address && open.fields.find(({ id }) => slotOfField(address, id));
  return fieldRowsOf(open.fields).map((row) => (
    <Fragment key={row[0].id}>
      {firstOfAddress && row.includes(firstOfAddress) && (
        <SavedAddressPicker
          pickedId={open.choices.savedAddressId}
          canAct={open.canAct}
          onPick={(savedAddressId, saved) => {
            open.choose({ savedAddressId });
            if (saved) assistant.replace(address, saved);
          }}
        />
      )}
      <div className="tamb-form-row">
        {row.map((field) => (
          <OpenField key={field.id} field={field} open={open} />
        ))}
      </div>
    </Fragment>
  ));
}

function OpenField({ field, open }: { field: UserFormField; open: OpenForm }) {
  const { fields, canAct, onValueChange } = open;
  const { phoneRegions } = open.choices;
  const props = {
    field,
    fields,
    canAct,
    onValueChange,
    value: open.values[field.id] ?? '',
    error: open.errors.get(field.id),
  };
  // A secret of this type is a code that wants the number pad.
  if (field.type !== 'tel' || field.secret) return <FormField {...props} />;
  return (
    <FormField {...props}>
      {(control) => (
        <PhoneControl
          {...control}
          field={field}
          region={phoneRegions.get(field.id) ?? open.homeRegion}
          onRegionChange={(region) =>
            open.choose({ phoneRegions: new Map(phoneRegions).set(field.id, region) })
          }
        />
      )}
    </FormField>
  );
}
