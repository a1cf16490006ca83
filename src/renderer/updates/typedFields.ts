import type { Stop } from '../../foundation/ports/listeners.ts';

type Field = HTMLInputElement | HTMLTextAreaElement;

export interface TypedFields {
  /** Whether a field holds something that would be lost with this page. */
  hasUnsaved(): boolean;
  stop: Stop;
}

/** Text typed into a search is no loss. */
const SEARCH = '[type="search"], [role="searchbox"], [role="combobox"]';
const DIALOG = '[role="dialog"], [role="alertdialog"]';

/**
 * Remembers where the user has typed. Dialogs store nothing until they are confirmed, and other fields until they are
 * left. Editors of prompts and documents keep their texts themselves, so they don't count.
 */
export function followTypedFields(): TypedFields {
  const typed = new Set<Field>();
  const note = ({ target }: Event) => {
    const isField = target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement;
    if (isField && !target.matches(SEARCH)) typed.add(target);
    for (const field of typed) if (!field.isConnected) typed.delete(field);
  };
  document.addEventListener('input', note, true);
  return {
    hasUnsaved: () =>
      [...typed].some(
        (field) =>
          field.isConnected &&
          field.value.trim() !== '' &&
          (field === document.activeElement || field.closest(DIALOG) !== null),
      ),
    stop: () => document.removeEventListener('input', note, true),
  };
}
