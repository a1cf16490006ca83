import type { FormRequest, UserFormField } from '../../card-formats/forms/userForm.ts';

const needed = (id: string, label: string, rest: Partial<UserFormField> = {}): UserFormField => ({
  id,
  label,
  type: 'text',
  required: true,
  ...rest,
});

const addressFields = (section: string): UserFormField[] =>
  [
    needed('line1', 'Street', { autocomplete: 'address-line1' }),
    needed('line2', 'Apartment or floor', { autocomplete: 'address-line2', required: false }),
    needed('city', 'City', { autocomplete: 'address-level2' }),
    needed('region', 'State or region', { autocomplete: 'address-level1', required: false }),
    needed('postal_code', 'Postal code', { autocomplete: 'postal-code' }),
    needed('country', 'Country', { autocomplete: 'country-name' }),
  ].map((field) => ({
    ...field,
    id: `${section}_${field.id}`,
    autocomplete: `${section} ${field.autocomplete}`,
  }));

const shop = { destinationUrl: 'https://shop.example/checkout', liveHost: 'shop.example' };

const card: FormRequest = {
  ...shop,
  title: 'Pay for the tide tables',
  fields: [
    needed('cc_number', 'Card number', { secret: true }),
    needed('cc_exp', 'Expiry', { placeholder: 'MM/YY' }),
    needed('cc_csc', 'Security code', { type: 'number', secret: true }),
    needed('cc_name', 'Name on card'),
  ],
};

export const deliveryForm: FormRequest = {
  title: 'Delivery',
  instruction: 'Where should the parcel go?',
  fields: [
    needed('street', 'Street'),
    needed('day', 'Day', {
      type: 'select',
      options: ['Tuesday', 'Thursday'].map((label) => ({ label, value: label.toLowerCase() })),
    }),
    { id: 'neighbour', label: 'A neighbour may take it', type: 'checkbox' },
    { id: 'doorCode', label: 'Door code', type: 'password', secret: true },
  ],
};

/** Forms by the word after "form". */
export const formSamples = new Map<string, FormRequest>([
  ['card', card],
  ['billing', { ...card, requiresVaultSave: true, fields: [...card.fields, ...addressFields('billing')] }],
  [
    'address',
    {
      title: 'Delivery address',
      fields: [...addressFields('shipping'), { id: 'phone', label: 'Phone', type: 'tel' }],
    },
  ],
  [
    'login',
    {
      title: 'Sign in to the harbour office',
      destinationUrl: 'https://harbour.example/sign-in',
      fields: [
        { id: 'remember', label: 'Stay signed in', type: 'checkbox' },
        needed('email', 'Email', { type: 'email' }),
        needed('password', 'Password', { type: 'password', secret: true }),
      ],
    },
  ],
]);
