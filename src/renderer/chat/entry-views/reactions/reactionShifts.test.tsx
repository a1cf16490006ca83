// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { useReactionShiftAnchor } from './reactionShifts.ts';

test('an element beside the reactions slides from where it stood, and only when they come or go', async () => {
  const slides: unknown[] = [];
  let leftPx = 0;
  const attach = (element: HTMLElement | null) => {
    if (!element) return;
    Object.defineProperty(element, 'offsetLeft', { configurable: true, get: () => leftPx });
    element.getAnimations = () => [];
    element.animate = vi.fn<typeof element.animate>((frames) => {
      slides.push(frames);
      return {} as Animation;
    });
  };
  function Beside({ hasReactions }: { hasReactions: boolean }) {
    const anchor = useReactionShiftAnchor(hasReactions);
    return (
      <i
        ref={(element) => {
          attach(element);
          anchor.current = element;
        }}
      />
    );
  }
  const { render } = await mount(<Beside hasReactions={false} />);
  leftPx = 5;
  await render(<Beside hasReactions={false} />);
  leftPx = 40;
  await render(<Beside hasReactions />);
  expect(slides).toEqual([{ translate: ['-35px 0', '0 0'] }]);
});
