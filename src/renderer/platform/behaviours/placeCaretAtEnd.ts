/**
 * For the `ref` of a text area that opens with words in it. Browsers put the caret before them, but the user wants to
 * continue after them.
 */
export function placeCaretAtEnd(field: HTMLTextAreaElement | null): void {
  field?.setSelectionRange(field.value.length, field.value.length);
}
