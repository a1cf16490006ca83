import { createContext, use } from 'react';
import type { FieldOption, UserFormField } from '../../../../card-formats/forms/userForm.ts';
import type { AddressSuggestion } from '../../../../contracts/host/addresses.ts';
import type { AddressLookup } from './addressLookup.ts';

export interface StreetSuggester extends Pick<AddressLookup, 'suggest'> {
  pick(suggestion: AddressSuggestion): void;
}

/** What a form's addresses add to its controls. */
export interface AddressControls {
  /** Countries, or the regions of the chosen one, for a field that brings no choices. */
  optionsFor(fieldId: string): readonly FieldOption[] | undefined;
  suggesterFor(fieldId: string): StreetSuggester | undefined;
}

export const AddressContext = createContext<AddressControls | null>(null);

const LONGEST_PLAIN_LIST = 20;

export function useAddressOptions({ id, type, options: own = [] }: UserFormField) {
  const options = use(AddressContext)?.optionsFor(id) ?? (type === 'select' ? own : []);
  return { options, searches: options.length > LONGEST_PLAIN_LIST };
}
