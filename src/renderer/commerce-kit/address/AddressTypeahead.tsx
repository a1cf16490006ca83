import { Autocomplete } from '@base-ui/react/autocomplete';
import { useEffect, useRef, useState } from 'react';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import type { AddressSuggestion } from '../../client/credits/prepaid.ts';
import { useCommerce } from '../CommerceProvider.tsx';
import { ComboboxContent, ComboboxList } from '../design/controls/Combobox.tsx';
import { comboboxFieldVariants } from '../design/controls/fieldLook.ts';
import { useContainerTheme } from '../design/containerTheme.ts';
import { Text } from '../design/Text.tsx';
import { useTranslation } from '../texts/translation.tsx';
import type { AddressForm } from './addressForm.ts';
import type { FieldControl } from './Field.tsx';
import { text } from './messages.ts';

/** A shorter text fits too many streets. */
const SHORTEST_QUERY = 3;
const TYPING_MS = 120;
const byHand: AddressSuggestion = { id: 'manual', mainText: '', secondaryText: '' };

/** The street, which brings the rest of the address with it when it is chosen from the list. */
export function AddressTypeahead(props: { control: FieldControl; form: AddressForm; disabled: boolean }) {
  const { control, form, disabled } = props;
  const { t } = useTranslation();
  const field = useRef<HTMLInputElement>(null);
  const { container, theme, fontFamily } = useContainerTheme(field);
  const [isByHand, setIsByHand] = useState(false);
  /** Only typed text is searched for. */
  const [query, setQuery] = useState('');
  const found = useSuggestions(isByHand ? '' : query, form.country);
  const choose = ({ address }: AddressSuggestion) => {
    setQuery('');
    if (!address) return setIsByHand(true);
    const { addressLines = [], administrativeAreaCode, locality = '', postalCode } = address;
    const [addressLine1 = '', addressLine2 = ''] = addressLines;
    const state = administrativeAreaCode ? { state: administrativeAreaCode } : {};
    form.setFields({ addressLine1, addressLine2, city: locality, postalCode, ...state }, { typed: false });
  };
  return (
    <Autocomplete.Root
      items={found.length > 0 ? [...found, byHand] : []}
      mode="none"
      itemToStringValue={(item: AddressSuggestion) => item.mainText}
      value={form.street}
      onValueChange={(value, { reason }) => {
        // Escape closes the list or the form, and mustn't empty the field.
        if (reason === 'item-press' || reason === 'escape-key') return;
        setQuery(value);
        form.typeStreet(value);
      }}
      disabled={disabled}
    >
      <Autocomplete.Input
        ref={field}
        name="addressLine1"
        autoComplete="off"
        className={comboboxFieldVariants({ error: control['aria-invalid'] === true })}
        onBlur={() => {
          // An open list closes by itself. A later one would cover the field that the user is in by then.
          if (found.length === 0) setQuery('');
          form.commit();
        }}
        {...control}
      />
      {found.length > 0 && (
        <ComboboxContent
          aria-label={t(text.street)}
          data-theme={theme}
          style={{ fontFamily }}
          {...(container && { container })}
        >
          <ComboboxList>
            {(item: AddressSuggestion) => (
              <Autocomplete.Item
                key={item.id}
                value={item}
                className="zellds-list-item"
                onClick={() => choose(item)}
              >
                <span className="zellds-list-item-text">
                  {item === byHand ? (
                    t(text.byHand)
                  ) : (
                    <>
                      {item.mainText}{' '}
                      <Text as="span" size="subtext2" color="tertiary">
                        {item.secondaryText}
                      </Text>
                    </>
                  )}
                </span>
              </Autocomplete.Item>
            )}
          </ComboboxList>
        </ComboboxContent>
      )}
    </Autocomplete.Root>
  );
}

/** A failed search changes nothing: the address can be typed as well. */
function useSuggestions(query: string, regionCode: string): readonly AddressSuggestion[] {
  const { client } = useCommerce();
  const [found, setFound] = useState<{ query: string; items: readonly AddressSuggestion[] }>();
  const wanted = query.trim();
  useEffect(() => {
    if (wanted.length < SHORTEST_QUERY) return;
    let isOver = false;
    const timer = createDelayPolicy({ name: 'address-typing', delayMs: TYPING_MS }).arm(() => {
      client.searchAddresses({ query: wanted, regionCode }).then(
        (items) => isOver || setFound({ query: wanted, items }),
        () => {},
      );
    });
    return () => {
      isOver = true;
      timer.dispose();
    };
  }, [client, wanted, regionCode]);
  return wanted.length >= SHORTEST_QUERY && found ? found.items : [];
}
