import type { FormValues } from '../../../card-formats/forms/userForm.ts';
import { createCell } from '../../../foundation/resources/cell.ts';

function createFormValuesStore(base: FormValues) {
  const values = createCell(base);
  return {
    values,
    read: () => values.get(),
    write: (patch: FormValues) => values.set({ ...values.get(), ...patch }),
    reset: () => values.set(base),
  };
}

/** What is chosen in a form beside its fields. */
export interface FormChoices {
  savesToVault: boolean;
  contactLabel: string;
  savedAddressId: string;
  /** Chosen countries, by the id of the phone field. */
  phoneRegions: ReadonlyMap<string, string>;
}

/**
 * An open form's state, which outlives its card. The local answers hold only this handle: the values, among them
 * passwords and card numbers, are in no snapshot, and a key press wakes no other card.
 */
export const createFormDraft = (fieldIds: readonly string[]) => ({
  store: createFormValuesStore(Object.fromEntries(fieldIds.map((id) => [id, '']))),
  /** The fields that the form has filled by itself, and may fill again. */
  guessed: new Set<string>(),
  choices: createCell<FormChoices>({
    savesToVault: false,
    contactLabel: '',
    savedAddressId: '',
    phoneRegions: new Map(),
  }),
});

export type FormDraft = ReturnType<typeof createFormDraft>;
