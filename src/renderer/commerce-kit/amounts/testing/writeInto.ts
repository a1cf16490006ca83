/** As a browser does it when somebody types: React compares with what a script has set on the element itself. */
export function writeInto(input: HTMLInputElement, text: string, from: number, to: number): void {
  const value = input.value.slice(0, from) + text + input.value.slice(to);
  Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(input, value);
  input.setSelectionRange(from + text.length, from + text.length);
}
