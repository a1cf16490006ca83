import { expect, test, vi } from 'vitest';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { subjectAt } from '../rowActions.ts';
import { followPointer, forgetPointer, steadyPress } from './steadyPress.ts';

test.for([
  ['stay', 0, ['ada']],
  ['change places under the pointer', 0, ['ada']],
  ['change places during a drag', 40, []],
] as const)(
  'a press opens the row that it began on: rows that %s',
  async ([happening, clientY, expected]) => {
    const { container } = await mount(
      <>
        <div className="tamb-agents-list">
          <button type="button" data-agent-id="ada" />
          <button type="button" data-agent-id="bob" />
        </div>
        <button type="button" id="elsewhere" />
      </>,
    );
    const list = container.firstElementChild!;
    const [ada, bob] = list.children;
    const opened: unknown[] = [];
    list.addEventListener('pointerdown', (event) => steadyPress(event as PointerEvent));
    container.addEventListener('click', ({ target }) =>
      opened.push(subjectAt(target)?.id ?? (target as Element).id),
    );
    const send = (target: Element, type: string, at = 0) =>
      target.dispatchEvent(new MouseEvent(type, { bubbles: true, detail: 1, clientY: at }));

    send(ada!, 'pointerdown');
    const below = happening === 'stay' ? ada! : bob!;
    send(below, 'pointerup', clientY);
    // After a drag, the browser sends no click.
    if (clientY === 0) send(below, 'click');
    expect(opened).toEqual(expected);

    for (const next of [container.lastElementChild!, bob!])
      for (const type of ['pointerdown', 'pointerup', 'click']) send(next, type);
    expect(opened).toEqual([...expected, 'elsewhere', 'bob']);
  },
);

test.each([
  [290, 'a Bot has moved it', 'ada'],
  [310, 'a Bot has moved it', 'bob'],
  [290, 'the user has scrolled', 'bob'],
])(
  '%i ms after another row moved under the pointer because %s, a press opens %s',
  async (afterMs, cause, expected) => {
    const { container } = await mount(
      <div className="tamb-agents-list">
        <button type="button" data-agent-id="ada" />
        <button type="button" data-agent-id="bob" />
      </div>,
    );
    const list = container.firstElementChild!;
    const [ada, bob] = list.children;
    const opened = vi.fn();
    list.addEventListener('pointerover', (event) => followPointer(event as PointerEvent));
    list.addEventListener('pointerdown', (event) => steadyPress(event as PointerEvent));
    container.addEventListener('click', ({ target }) => opened(subjectAt(target)?.id));
    const send = (target: Element, type: string, timeStamp: number) => {
      const event = new MouseEvent(type, { bubbles: true, detail: 1, clientY: 9 });
      target.dispatchEvent(Object.defineProperty(event, 'timeStamp', { value: timeStamp }));
    };
    send(ada!, 'pointerover', 1000);
    if (cause === 'the user has scrolled') forgetPointer();
    send(bob!, 'pointerover', 2000);
    for (const type of ['pointerdown', 'pointerup', 'click']) send(bob!, type, 2000 + afterMs);
    expect(opened.mock.calls).toEqual([[expected]]);
  },
);
