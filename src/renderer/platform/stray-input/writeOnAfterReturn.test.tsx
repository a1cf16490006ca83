import { expect, onTestFinished, test, vi } from 'vitest';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { writeOnAfterReturn } from './writeOnAfterReturn.ts';

test('a press that brings the window back keeps a field’s focus, except in the prompt or on a control', async () => {
  onTestFinished(writeOnAfterReturn());
  const { container } = await mount(
    <div>
      <input aria-label="Code" />
      <div className="tamb-prompt-field">
        <textarea />
      </div>
      <hr />
      <button type="button">Send</button>
    </div>,
  );
  const hasFocus = vi.spyOn(document, 'hasFocus');
  const keepsFocus = (field: string, pressed: string, isBack: boolean) => {
    container.querySelector<HTMLElement>(field)!.focus();
    hasFocus.mockReturnValue(!isBack);
    const target = container.querySelector(pressed)!;
    target.dispatchEvent(new Event('pointerdown', { bubbles: true }));
    return !target.dispatchEvent(new MouseEvent('mousedown', { bubbles: true, cancelable: true }));
  };
  expect([
    keepsFocus('input', 'hr', true),
    keepsFocus('input', 'hr', false),
    keepsFocus('input', 'button', true),
    keepsFocus('textarea', 'hr', true),
  ]).toEqual([true, false, false, false]);
  hasFocus.mockRestore();
});
