import { expect, onTestFinished, test } from 'vitest';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { refuseEarlyPresses } from './earlyPress.ts';
import { refuseSecondPresses } from './secondPress.ts';

test('a pane that opens by itself ignores presses at first, while everything else reacts', async () => {
  onTestFinished(refuseSecondPresses());
  const pressed: string[] = [];
  const button = (name: string) => <button type="button" title={name} onClick={() => pressed.push(name)} />;
  const { container } = await mount(
    <>
      {button('chat')}
      <aside className="tamb-info-pane">{button('shown')}</aside>
    </>,
  );
  const press = (name: string, atMs: number) => {
    const target = container.querySelector(`[title="${name}"]`)!;
    const gesture = { bubbles: true, cancelable: true, detail: 1, screenX: atMs };
    const enter = new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true });
    const events = [new PointerEvent('pointerdown', gesture), new MouseEvent('click', gesture), enter];
    for (const event of events) {
      Object.defineProperty(event, 'timeStamp', { value: cameAtMs + atMs });
      target.dispatchEvent(event);
    }
    if (!enter.defaultPrevented) pressed.push(`${name} by Enter`);
  };
  const cameAtMs = performance.now();
  refuseEarlyPresses('info-pane');
  press('shown', 100);
  press('chat', 500);
  press('shown', 900);
  expect(pressed).toEqual(['chat', 'chat by Enter']);
  press('shown', 3000);
  expect(pressed.slice(2)).toEqual(['shown', 'shown by Enter']);
});
