import { act } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { FocusGuard } from './FocusGuard.tsx';
import { watchFocusReturn } from './focusReturn.ts';
import { trapFocus } from './focusTrap.ts';
import { inertOutsideStage } from './inertOutside.ts';
import { useModalHost } from './modalHost.tsx';
import { useOverlayStack } from './overlayStack.ts';
import { presentStage } from './presentStage.ts';

const byId = (id: string) => document.getElementById(id)!;
const inert = () => [...document.querySelectorAll('[inert]')].map(({ id }) => id);
const delivered = () => new Promise((resolve) => setTimeout(resolve));

const page = (
  <>
    <nav id="sidebar" data-outside-stage="" />
    <main id="main">
      <button id="opener">Open</button>
      <p id="covered" inert />
      <button id="companion" data-stage-companion="">
        Stays
      </button>
      <div id="stage" data-stage="" tabIndex={-1}>
        <FocusGuard />
        <button id="first">First</button>
        <button id="last">Last</button>
        <button id="aside" tabIndex={-1}>
          Beside a selection
        </button>
        <FocusGuard />
      </div>
    </main>
  </>
);

test('the outside is inert while the stage is open, and afterwards as it was', async () => {
  await mount(page);
  const undo = inertOutsideStage(byId('stage'));
  byId('main').append(Object.assign(document.createElement('p'), { id: 'late' }));
  await delivered();
  expect(inert()).toEqual(['sidebar', 'opener', 'covered', 'late']);
  undo();
  expect(inert()).toEqual(['covered']);
});

test('the page can be used again while a closed stage still fades out', async () => {
  await mount(page);
  const onClosed = vi.fn();
  const presented = presentStage({ stage: byId('stage'), invoker: null, isTop: () => true, onClosed });
  onTestFinished(() => presented.dispose());
  presented.close();
  expect([inert(), onClosed.mock.calls]).toEqual([['covered'], []]);
});

test('a stage that no control has opened gives the focus back to what had it', async () => {
  await mount(page);
  byId('opener').focus();
  const shared = { isTop: () => true, onClosed() {} };
  presentStage({ stage: byId('stage'), invoker: document.body, ...shared }).dispose();
  byId('stage').blur();
  await vi.waitUntil(() => document.activeElement === byId('opener'));
});

test('Tab wraps at both ends, also at a control that has just been added', async () => {
  await mount(page);
  onTestFinished(trapFocus(byId('stage'), () => true));
  const tabFrom = (id: string, shiftKey = false) => {
    byId(id).focus();
    document.dispatchEvent(new KeyboardEvent('keydown', { key: 'Tab', shiftKey, cancelable: true }));
    return document.activeElement?.id;
  };
  expect([tabFrom('last'), tabFrom('first', true), tabFrom('companion')]).toEqual(['first', 'last', 'first']);
  expect([tabFrom('stage'), tabFrom('stage', true)]).toEqual(['first', 'last']);
  expect([tabFrom('aside'), tabFrom('aside', true)]).toEqual(['first', 'last']);
  byId('last').after(Object.assign(document.createElement('button'), { id: 'new' }));
  expect(tabFrom('first', true)).toBe('new');
  (byId('stage').lastElementChild as HTMLElement).focus();
  expect(document.activeElement?.id).toBe('first');
});

test.each([
  ['returns to the opener', 'last', 'opener'],
  ['is not pulled back once the user has moved on', 'companion', ''],
])('lost focus %s', async (_, focusedLast, focusedAfter) => {
  await mount(page);
  const scrim = document.body.appendChild(document.createElement('div'));
  watchFocusReturn(byId('opener'));
  byId(focusedLast).focus();
  byId(focusedLast).blur();
  scrim.remove();
  await delivered();
  expect(document.activeElement?.id).toBe(focusedAfter);
});

test.each([false, true])(
  'a closed stage marks its opener only for the keyboard, case %#',
  async (isByKeyboard) => {
    await mount(page);
    const focus = vi.spyOn(byId('opener'), 'focus');
    const onClosed = () => {};
    const stage = { stage: byId('stage'), invoker: byId('opener'), isTop: () => true, onClosed };
    const presented = presentStage(stage);
    document.documentElement.toggleAttribute('data-tamb-keyboard-nav', isByKeyboard);
    onTestFinished(() => document.documentElement.removeAttribute('data-tamb-keyboard-nav'));
    presented.dispose();
    byId('stage').remove();
    document.body.append('');
    await delivered();
    expect(focus).toHaveBeenCalledWith({ preventScroll: true, focusVisible: isByKeyboard });
  },
);

test('a raised panel is the topmost, and after it closes the other one is', async () => {
  const isTop = new Map<string, () => boolean>();
  function Panel({ name, ...options }: { name: string; raiseGeneration: number; isOpen?: boolean }) {
    isTop.set(name, useOverlayStack(options).isTop);
    return null;
  }
  const panels = (raiseGeneration: number, isOpen = true) => (
    <>
      <Panel name="outline" raiseGeneration={raiseGeneration} isOpen={isOpen} />
      <Panel name="tasks" raiseGeneration={0} />
    </>
  );
  const top = () => [...isTop].find(([, ask]) => ask())?.[0];
  const { render } = await mount(panels(0));
  expect(top()).toBe('tasks');
  await render(panels(1));
  expect(top()).toBe('outline');
  await render(panels(1, false));
  expect(top()).toBe('tasks');
});

test('a modal that closes late leaves the newer one open', async () => {
  const opens = new Map<string, () => void>();
  const closes = new Map<string, () => void>();
  function Card() {
    const { open, portal } = useModalHost<string>();
    for (const name of ['hotel', 'another']) opens.set(name, () => open(name, document.body));
    return portal((name, close) => {
      closes.set(name, close);
      return <p id={name} />;
    });
  }
  await mount(<Card />);
  await act(async () => opens.get('hotel')!());
  await act(async () => opens.get('another')!());
  await act(async () => closes.get('hotel')!());
  expect(byId('another')).not.toBeNull();
  await act(async () => closes.get('another')!());
  expect(byId('another')).toBeNull();
});
