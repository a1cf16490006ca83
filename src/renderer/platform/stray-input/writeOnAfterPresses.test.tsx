import { expect, onTestFinished, test, vi } from 'vitest';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { writeOnAfterPresses } from './writeOnAfterPresses.ts';

const press = (target: HTMLElement) => {
  target.dispatchEvent(new Event('pointerdown', { bubbles: true }));
  target.focus();
};
const write = (field: HTMLElement, text: string) => {
  (field as HTMLInputElement).value = text;
  field.dispatchEvent(new Event('input', { bubbles: true }));
};
const type = (key: string | KeyboardEventInit) =>
  document.activeElement?.dispatchEvent(
    new KeyboardEvent('keydown', { ...(typeof key === 'string' ? { key } : key), bubbles: true }),
  );

const open = async () => {
  onTestFinished(writeOnAfterPresses());
  Object.assign(document, { execCommand: () => true });
  onTestFinished(() => void Reflect.deleteProperty(document, 'execCommand'));
  const { container } = await mount(
    <div>
      <textarea />
      <button type="button" />
      <input />
      <p tabIndex={-1} />
      <div role="menu" tabIndex={-1} />
    </div>,
  );
  const part = (selector: string) => container.querySelector<HTMLElement>(selector)!;
  const field = part('textarea') as HTMLTextAreaElement;
  field.focus();
  write(field, 'tea');
  field.setSelectionRange(1, 1);
  return { field, part };
};

test.each([
  ['a space goes to the field', ['button'], [' '], 'textarea'],
  ['a letter goes to the field', ['button'], ['m'], 'textarea'],
  [
    'a paste goes to the field, in any script',
    ['button'],
    [{ key: 'м', code: 'KeyV', ctrlKey: true }],
    'textarea',
  ],
  ['a paste by Shift+Insert goes to the field', ['button'], [{ key: 'Insert', shiftKey: true }], 'textarea'],
  ['other shortcuts stay with the button', ['button'], [{ key: 'v', ctrlKey: true, altKey: true }], 'button'],
  ['Enter stays with the button', ['button'], ['Enter'], 'button'],
  ['a space after an arrow key stays with the button', ['button'], ['ArrowDown', ' '], 'button'],
  ['a space stays with the button after another field', ['button', 'input', 'button'], [' '], 'button'],
  ['a letter stays where no control was pressed', ['p'], ['m'], 'p'],
])('after a press amid writing, %s', async (_, pressed, keys, expected) => {
  const { field, part } = await open();
  for (const selector of pressed) press(part(selector));
  for (const key of keys) type(key);
  expect([document.activeElement, field.selectionStart]).toEqual([part(expected), 1]);
});

test('a menu opened by the press gets the typed keys until it fades out', async () => {
  const { field, part } = await open();
  const [button, menu] = [part('button'), part('[role="menu"]')];
  press(button);
  menu.focus();
  // The frame of a list has the focus while nothing in the list is chosen.
  for (const role of ['presentation', 'menu']) {
    Object.assign(menu, { role });
    menu.toggleAttribute('data-open', role === 'presentation');
    type('m');
    expect(document.activeElement).toBe(menu);
  }
  menu.dataset.closed = '';
  type('m');
  expect(document.activeElement).toBe(field);
});

test.each([
  ['a figure', '5', 'textarea'],
  ['a letter', 'm', 'button'],
])('after a press, only a figure goes back to an amount: %s', async (_, key, expected) => {
  const { field, part } = await open();
  field.inputMode = 'decimal';
  press(part('button'));
  type(key);
  expect(document.activeElement).toBe(part(expected));
});

test('a field opened by the press no longer gets the typed keys once it fades out', async () => {
  const { field, part } = await open();
  const later = part('input');
  press(part('button'));
  later.focus();
  later.dataset.closed = '';
  type('m');
  expect(document.activeElement).toBe(field);
});

test('typing returns to a field that was disabled for a moment', async () => {
  const { field, part } = await open();
  const button = part('button');
  const onKeyDown = vi.fn();
  button.addEventListener('keydown', ({ key }) => onKeyDown(key));
  press(button);
  field.disabled = true;
  for (const key of 'm a') type(key);
  // A blank would press the control again.
  expect(onKeyDown.mock.calls).toEqual([['m'], ['a']]);
  field.disabled = false;
  type(' ');
  expect(document.activeElement).toBe(field);
});

test('after the press removes the field, a typed space presses nothing until there is a pause', async () => {
  const { field, part } = await open();
  const below = part('[role="menu"]');
  const onKeyDown = vi.fn();
  below.addEventListener('keydown', ({ key }) => onKeyDown(key));
  press(part('button'));
  field.remove();
  below.focus();
  for (const key of ' m ') type(key);
  expect(onKeyDown.mock.calls).toEqual([['m']]);
  vi.spyOn(Event.prototype, 'timeStamp', 'get').mockReturnValue(performance.now() + 2000);
  type(' ');
  expect(onKeyDown).toHaveBeenLastCalledWith(' ');
});

test('a press that only brings the window to the front doesn’t change where typing goes', async () => {
  const { field, part } = await open();
  press(part('button'));
  const hasFocus = vi.spyOn(document, 'hasFocus').mockReturnValue(false);
  press(part('p'));
  hasFocus.mockRestore();
  type('m');
  expect(document.activeElement).toBe(field);
});

test.each([
  ['an unchanged field beside a prompt doesn’t get the next letter', true, 'Dear Gwyn', 'button'],
  ['a changed field beside a prompt gets the next letter', true, 'Dear Gwyn, yes', 'input'],
  ['an unchanged field of a form gets the next letter', false, 'Dear Gwyn', 'input'],
])('%s', async (_, hasPrompt, text, expected) => {
  const { part } = await open();
  part('p').className = hasPrompt ? 'tamb-prompt-field' : '';
  part('p').append(document.createElement('span'));
  const draft = part('input') as HTMLInputElement;
  draft.value = 'Dear Gwyn';
  draft.focus();
  if (text !== draft.value) write(draft, text);
  press(part('button'));
  type('m');
  expect(document.activeElement).toBe(part(expected));
});

test('typing after a press doesn’t go back into a document, as it is meant for the Bot', async () => {
  const { field, part } = await open();
  field.className = 'tamb-document';
  press(part('button'));
  type('m');
  expect(document.activeElement).toBe(part('button'));
});

test('typing doesn’t return to a field that the press itself has filled', async () => {
  const { field, part } = await open();
  press(part('button'));
  field.value = 'coffee';
  type('m');
  expect(document.activeElement).toBe(part('button'));
});
