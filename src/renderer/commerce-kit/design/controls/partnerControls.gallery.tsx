import { Combobox } from '@base-ui/react/combobox';
import { Select } from '@base-ui/react/select';
import { useId, useState } from 'react';
import { Row, Rows } from '../../../platform/gallery/galleryRows.tsx';
import type { GallerySection } from '../../../platform/gallery/gallerySection.ts';
import { Button } from '../Button.tsx';
import { KitStage } from '../galleryStage.tsx';
import { CloseSmIcon, CreditcardFrontIcon, PlusSmIcon, RefreshIcon } from '../icons/icons.ts';
import { Text } from '../Text.tsx';
import { Callout, CalloutAction } from './Callout.tsx';
import { Checkbox } from './Checkbox.tsx';
import {
  ComboboxAction,
  ComboboxChip,
  ComboboxChipRemove,
  ComboboxContent,
  ComboboxEmpty,
  ComboboxItem,
  ComboboxList,
  ComboboxRow,
  ComboboxTrigger,
} from './Combobox.tsx';
import { comboboxFieldVariants } from './fieldLook.ts';
import { SelectContent, SelectItem, SelectTrigger } from './Select.tsx';
import { Switch } from './Switch.tsx';
import { TextInput } from './TextInput.tsx';

const countries =
  'Austria Belgium Canada Denmark Estonia Finland Greece Hungary Iceland Japan Kenya Latvia Malta Norway Oman Poland'.split(
    ' ',
  );

const section: GallerySection = {
  group: 'Partner’s kit',
  title: 'Fields, choices and callouts',
  Content: () => (
    <KitStage>
      <Rows>
        <Row label="select">
          <CardSelect />
          <CardSelect disabled />
          <CountrySelect />
        </Row>
        <Row label="combobox">
          <CountryCombobox />
          <CountryChips />
          <CardGrid />
        </Row>
        <Row label="text">
          <CityField />
          <TextInput aria-label="Amount" leading="$" defaultValue="3" error style={{ width: 120 }} />
          <TextInput
            aria-label="Search"
            style={{ width: 200 }}
            placeholder="Search"
            variant="filled"
            pill
            trailing={<RefreshIcon aria-hidden />}
          />
          <TextInput aria-label="Off" defaultValue="Can’t change" size="sm" disabled style={{ width: 160 }} />
        </Row>
        <Row label="checkbox">
          <Checkbox defaultChecked label="Use as my default payment method" />
          <Checkbox error aria-label="Wrong" />
          <Checkbox defaultChecked color="secondary" size="lg" aria-label="Large" />
          <Checkbox defaultChecked color="success" size="sm" aria-label="Small" />
          <Checkbox disabled defaultChecked label="Off" />
          <Switch defaultChecked aria-label="Top up automatically" />
          <Switch aria-label="Top up later" />
        </Row>
        <Row label="callout">
          <Callout style={{ width: 480 }}>
            <Text as="p">Cards are added on your billing page. They show up here afterwards.</Text>
            <CalloutAction stackWhenNarrow>
              <Button size="sm">Open billing page</Button>
            </CalloutAction>
          </Callout>
          <Callout tone="danger" variant="tint" role="alert" style={{ width: 600 }}>
            Could not load the credit balance
            <CalloutAction>
              <Button size="sm">Try again</Button>
            </CalloutAction>
          </Callout>
          <Callout tone="warning" variant="tint">
            <Text size="subtext1">Your card expires this month.</Text>
          </Callout>
          <Callout tone="success" icon={null}>
            Saved
          </Callout>
        </Row>
      </Rows>
    </KitStage>
  ),
};
export default section;

const cards = [
  { value: 'one', label: 'Novapay •••• 4242' },
  { value: 'two', label: 'Meridian •••• 0127' },
];

const CardSelect = ({ disabled = false }) => (
  <div style={{ width: 280 }}>
    <Select.Root items={cards} defaultValue="one" disabled={disabled}>
      <SelectTrigger aria-label="Pay with" />
      <SelectContent>
        {cards.map(({ value, label }) => (
          <SelectItem key={value} value={value} icon={<CreditcardFrontIcon aria-hidden />}>
            {label}
          </SelectItem>
        ))}
      </SelectContent>
    </Select.Root>
  </div>
);

const CountrySelect = () => (
  <div style={{ width: 200 }}>
    <Select.Root>
      <SelectTrigger aria-label="Country" placeholder="Country" variant="filled" focusEffect="ring" />
      <SelectContent>
        {countries.map((name) => (
          <SelectItem key={name} value={name}>
            {name}
          </SelectItem>
        ))}
      </SelectContent>
    </Select.Root>
  </div>
);

const CountryCombobox = () => (
  <div style={{ width: 240 }}>
    <Combobox.Root items={countries}>
      <ComboboxTrigger aria-label="Country" placeholder="Country" />
      <ComboboxContent aria-label="Countries">
        <Combobox.Input aria-label="Find a country" className={comboboxFieldVariants({ size: 'sm' })} />
        <ComboboxEmpty>No country of that name</ComboboxEmpty>
        <ComboboxList style={{ maxHeight: 240 }}>
          {(name: string) => (
            <ComboboxItem key={name} value={name}>
              {name}
            </ComboboxItem>
          )}
        </ComboboxList>
      </ComboboxContent>
    </Combobox.Root>
  </div>
);

/** Each row chooses a card, or does something with it. */
function CardGrid() {
  const [shown, setShown] = useState(cards);
  const [query, setQuery] = useState('');
  return (
    <div style={{ width: 280 }}>
      <Combobox.Root grid onInputValueChange={setQuery}>
        <ComboboxTrigger aria-label="Card" placeholder="Card" />
        <ComboboxContent aria-label="Cards">
          <Combobox.Input aria-label="Find a card" className={comboboxFieldVariants({ size: 'sm' })} />
          <ComboboxList grid>
            {shown
              .filter(({ label }) => label.toLowerCase().includes(query.toLowerCase()))
              .map((card) => (
                <ComboboxRow key={card.value}>
                  <ComboboxItem value={card} icon={<CreditcardFrontIcon aria-hidden />}>
                    {card.label}
                  </ComboboxItem>
                  <ComboboxAction
                    aria-label={`Remove ${card.label}`}
                    icon={<CloseSmIcon aria-hidden />}
                    onClick={() => setShown((before) => before.filter((one) => one !== card))}
                  />
                </ComboboxRow>
              ))}
            <ComboboxAction icon={<PlusSmIcon aria-hidden />} onClick={() => setShown(cards)}>
              Bring all back
            </ComboboxAction>
          </ComboboxList>
        </ComboboxContent>
      </Combobox.Root>
    </div>
  );
}

const CountryChips = () => (
  <div style={{ width: 320 }}>
    <Combobox.Root items={countries} multiple defaultValue={['Austria', 'Japan']}>
      <Combobox.Chips className={comboboxFieldVariants()}>
        <Combobox.Value>
          {(chosen: string[]) =>
            chosen.map((name) => (
              <ComboboxChip key={name} aria-label={name}>
                {name}
                <ComboboxChipRemove aria-label={`Remove ${name}`} />
              </ComboboxChip>
            ))
          }
        </Combobox.Value>
        <Combobox.Input aria-label="Countries" />
      </Combobox.Chips>
      <ComboboxContent>
        <ComboboxList style={{ maxHeight: 240 }}>
          {(name: string) => (
            <ComboboxItem key={name} value={name}>
              {name}
            </ComboboxItem>
          )}
        </ComboboxList>
      </ComboboxContent>
    </Combobox.Root>
  </div>
);

function CityField() {
  const id = useId();
  const [city, setCity] = useState('Tenby');
  return (
    <div style={{ width: 200 }}>
      <Text as="label" htmlFor={id} size="subtext1" color="secondary">
        City
      </Text>
      <TextInput id={id} clearable value={city} onChange={(event) => setCity(event.target.value)} />
    </div>
  );
}
