import { act } from 'react';
import { expect, test } from 'vitest';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { PageSkeleton } from './PageSkeleton.tsx';

const skeleton = () => document.querySelector<HTMLElement>('[data-page-skeleton]');
const shows = (isLoaded: boolean) => <PageSkeleton layout="stage" title="Allotment" isLoaded={isLoaded} />;
const play = (name: 'animationstart' | 'animationend', from: Element = skeleton()!) =>
  act(() => from.dispatchEvent(new Event(name, { bubbles: true })));

test('a page that loads quickly shows no skeleton; otherwise its pulse ends before it fades out', async () => {
  const { render } = await mount(shows(false));
  await render(shows(true));
  expect(skeleton()).toBeNull();

  await render(shows(false));
  await play('animationstart');
  await render(shows(true));
  await play('animationend', skeleton()!.firstElementChild!);
  expect(skeleton()!.dataset.fading).toBeUndefined();
  await play('animationend');
  expect(skeleton()!.dataset.fading).toBe('');
  await play('animationend');
  expect(skeleton()).toBeNull();
});
