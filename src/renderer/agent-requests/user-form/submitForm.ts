import { addressSlotOf, cardRoleOf, vaultItemKindOf } from '../../../card-formats/forms/fieldRoles.ts';
import { type FormRequest, type FormValues, VAULT_LABEL_KEY } from '../../../card-formats/forms/userForm.ts';
import { plainNumberOf } from '../../../foundation/model/payments/amountText.ts';
import { plainFigures } from '../../../foundation/plainFigures.ts';
import type { FormChoices } from '../../client/answers/formDraft.ts';
import { formatPhoneForRegion } from './phoneRegions.ts';

/** Sites only take the digits 0 to 9 in these. */
const OF_FIGURES = new Set(['number', 'tel', 'otp']);

export interface Submission {
  values: Record<string, string>;
  saveToVault?: true;
}

export interface VaultOffer {
  isLocked: boolean;
  /** An address is saved under a name of the user's. */
  takesLabel: boolean;
}

/** A save that the form requires is always shown, so it doesn't depend on the gate. */
export function vaultOfferOf(form: FormRequest, isGateOn: boolean): VaultOffer | undefined {
  const kind = vaultItemKindOf(form);
  const isLocked = form.requiresVaultSave === true;
  return kind && (isLocked || isGateOn) ? { isLocked, takesLabel: kind === 'contact' } : undefined;
}

interface FilledForm {
  form: FormRequest;
  values: FormValues;
  choices: FormChoices;
  offer: VaultOffer | undefined;
  homeRegion: string;
  /** Typed numbers are read in this locale's format. */
  locale: string;
  /** Ids of fields that aren't sent. */
  leftOut?: ReadonlySet<string>;
}

/** Only the form's own fields go out, and none that is empty. */
export function submissionOf({
  form,
  values,
  choices,
  offer,
  homeRegion,
  locale,
  leftOut,
}: FilledForm): Submission {
  const filled = form.fields.flatMap((field) => {
    const { id, type } = field;
    const typed = values[id];
    if (!typed || leftOut?.has(id)) return [];
    const isOfFigures = OF_FIGURES.has(type) || cardRoleOf(field) || addressSlotOf(field) === 'postal-code';
    const value = isOfFigures ? plainFigures(typed) : typed;
    if (type === 'number') return [[id, plainNumberOf(value, locale) ?? value]];
    return [[id, formatPhoneForRegion({ number: value, region: choices.phoneRegions.get(id), homeRegion })]];
  });
  if (!offer || !(offer.isLocked || choices.savesToVault)) return { values: Object.fromEntries(filled) };
  const label = offer.takesLabel && choices.contactLabel.trim();
  if (label && filled.length > 0) filled.push([VAULT_LABEL_KEY, label]);
  return { values: Object.fromEntries(filled), saveToVault: true };
}
