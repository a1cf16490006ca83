/** Writes as a browser does when somebody types. With the element's own setter, React would see no change. */
export function writeInto(input: HTMLInputElement, text: string, from: number, to: number): void {
  const value = input.value.slice(0, from) + text + input.value.slice(to);
  Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(input, value);
  input.setSelectionRange(from + text.length, from + text.length);
}
