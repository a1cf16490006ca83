import { expect, test, vi } from 'vitest';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { installBoundaryReporter } from './boundaryReports.ts';
import { KitErrorBoundary } from './KitErrorBoundary.tsx';

function Broken({ isBroken = true }: { isBroken?: boolean }) {
  if (isBroken) throw new RangeError('Too far');
  return 'fine';
}

test('a render failure is reported to each listener in order, and a new reset key tries again', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const heard: unknown[] = [];
  installBoundaryReporter((caught) => heard.push(caught));
  const boundary = (resetKey: string, isBroken: boolean) => (
    <KitErrorBoundary
      boundary="card"
      fallback="nothing here"
      resetKey={resetKey}
      captureException={(error, { contexts }) =>
        heard.push([error, typeof contexts?.['react']?.['componentStack']])
      }
      onCaught={(error) => heard.push(error)}
    >
      <Broken isBroken={isBroken} />
    </KitErrorBoundary>
  );
  const { container, render } = await mount(boundary('a', true));
  installBoundaryReporter(null);
  expect(container.textContent).toBe('nothing here');
  expect(heard).toEqual([
    [expect.any(RangeError), 'string'],
    { boundary: 'card', errorClass: 'RangeError', occurrence: 1 },
    expect.any(RangeError),
  ]);
  await render(boundary('b', false));
  expect(container.textContent).toBe('fine');
});

test('without a fallback, a failed view offers “Try again”', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const { container } = await mount(
    <KitErrorBoundary captureException={() => {}}>
      <Broken />
    </KitErrorBoundary>,
  );
  expect(container.querySelector('[role="alert"] button')?.textContent).toBe('Try again');
});
