import { expect, test } from 'vitest';
import { mount } from '../../../platform/stores/testing/mount.ts';
import { subjectAt } from '../rowActions.ts';
import { createSteadyPress } from './steadyPress.ts';

test.for([
  ['stay', 0, ['ada']],
  ['change places under the pointer', 0, ['ada']],
  ['change places during a drag', 40, []],
] as const)(
  'a press opens the row that it began on: rows that %s',
  async ([happening, clientY, expected]) => {
    const { container } = await mount(
      <div className="tamb-agents-list">
        <button type="button" data-agent-id="ada" />
        <button type="button" data-agent-id="bob" />
      </div>,
    );
    const list = container.firstElementChild!;
    const [ada, bob] = list.children;
    const opened: unknown[] = [];
    const steady = createSteadyPress();
    list.addEventListener('pointerdown', (event) => steady(event as PointerEvent));
    list.addEventListener('click', ({ target }) => opened.push(subjectAt(target)?.id));
    const send = (target: Element, type: string, at = 0) =>
      target.dispatchEvent(new MouseEvent(type, { bubbles: true, detail: 1, clientY: at }));

    send(ada!, 'pointerdown');
    const below = happening === 'stay' ? ada! : bob!;
    send(below, 'pointerup', clientY);
    // After a drag the browser tells of no click.
    if (clientY === 0) send(below, 'click');
    expect(opened).toEqual(expected);

    send(bob!, 'pointerdown');
    send(bob!, 'pointerup');
    send(bob!, 'click');
    expect(opened).toEqual([...expected, 'bob']);
  },
);
