import type { PostalAddress } from '../../../../foundation/model/postal/postalAddresses.ts';
import { useClient } from '../../../client/useClient.tsx';
import { PlainChoice } from '../controls/PlainChoice.tsx';
import { KitField } from '../../../platform/app-kit/fields/KitField.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import { text } from '../messages.ts';

interface SavedAddressPickerProps {
  pickedId: string;
  canAct: boolean;
  /** `address` is undefined for "a new one", which leaves the fields as they are. */
  onPick(id: string, address: PostalAddress | undefined): void;
}

export function SavedAddressPicker({ pickedId, canAct, onPick }: SavedAddressPickerProps) {
  const say = useTranslate();
  const saved = useStore(useClient().orvoBotVault.savedAddresses);
  if (saved.length === 0) return null;
  const options = saved.map(({ id, title, contact }) => ({
    value: id,
    label: [title, contact.line1, contact.city].filter(Boolean).join(', '),
  }));
  return (
    <KitField label={say(text.useSavedAddress)}>
      {({ id }) => (
        <PlainChoice
          id={id}
          name="saved_billing_address"
          options={[{ value: '', label: say(text.newAddress) }, ...options]}
          value={pickedId}
          disabled={!canAct}
          onChange={(picked) => onPick(picked, saved.find((address) => address.id === picked)?.contact)}
        />
      )}
    </KitField>
  );
}
