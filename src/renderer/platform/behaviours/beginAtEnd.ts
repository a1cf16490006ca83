/**
 * For the `ref` of a text area that opens with words in it. Browsers put its caret before them, and whoever types on adds
 * to their end.
 */
export function beginAtEnd(field: HTMLTextAreaElement | null): void {
  field?.setSelectionRange(field.value.length, field.value.length);
}
