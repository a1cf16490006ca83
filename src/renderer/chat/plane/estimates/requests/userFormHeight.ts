import { vaultItemKindOf } from '../../../../../card-formats/forms/fieldRoles.ts';
import { fieldRowsOf } from '../../../../../card-formats/forms/fieldRows.ts';
import {
  destinationOf,
  type FormRequest,
  formRequestOf,
  isPhoneCallQuestion,
  questionDeadlineOf,
} from '../../../../../card-formats/forms/userForm.ts';
import type { SendMessageEntry } from '../../../../../card-formats/transcriptEntry.ts';
import { serviceClock } from '../../../../platform/timing/serviceClock.ts';
import { detailsHeight, headerHeight, openCardHeight, requestBlocks } from './blocks.ts';

const INPUT_PX = 32;
const FIELD_PX = 54;
const CHECKBOX_PX = 18;
const PHOTOS_PX = 48;
const ROW_GAP_PX = 12;

const stackHeight = (rows: number[]) =>
  Math.max(
    0,
    rows.reduce((px, row) => px + row + ROW_GAP_PX, -ROW_GAP_PX),
  );

const rowHeightsOf = ({ fields }: FormRequest): number[] =>
  fieldRowsOf(fields).map(([first]) => (first.type === 'checkbox' ? CHECKBOX_PX : FIELD_PX));

/** Assumes that the vault is offered, and that it holds an address. */
function openFormHeight(form: FormRequest): number {
  const rows = rowHeightsOf(form);
  const kind = vaultItemKindOf(form);
  if (kind) rows.push(CHECKBOX_PX);
  if (kind === 'card') rows.push(PHOTOS_PX);
  if (form.fields.some(({ autocomplete }) => autocomplete?.endsWith('address-line1'))) rows.push(FIELD_PX);
  return openCardHeight([form.instruction, destinationOf(form)].filter(Boolean).length, stackHeight(rows));
}

export function userFormHeight(entry: SendMessageEntry): number | null {
  const form = formRequestOf(entry);
  if (!form) return null;
  const isOpen = entry.formResolution == null;
  if (isPhoneCallQuestion(entry)) {
    const isUnanswered = isOpen || entry.formResolution === 'dismissed';
    // The question isn't shown once its call no longer waits.
    if (isUnanswered && serviceClock.now() >= (questionDeadlineOf(entry) ?? Infinity)) return 0;
    return isOpen ? openCardHeight(form.instruction ? 2 : 1, INPUT_PX) : requestBlocks.settledPx;
  }
  if (isOpen) return openFormHeight(form);
  if (entry.formResolution !== 'submitted') return requestBlocks.settledPx;
  const isFolded = destinationOf(form) && !entry.formFieldOutcomes?.some(({ fillFailed }) => fillFailed);
  if (isFolded) return requestBlocks.compactPx;
  return requestBlocks.basePx + headerHeight(1) + detailsHeight(stackHeight(rowHeightsOf(form)));
}
