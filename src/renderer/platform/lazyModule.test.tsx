import { Component, type ReactNode } from 'react';
import { expect, test, vi } from 'vitest';
import { lazyComponent } from './lazyModule.tsx';
import { hearReports } from './testing/hearReports.ts';
import { mount } from '../../foundation/page/testing/mount.ts';

class Boundary extends Component<{ children: ReactNode }, { error: string | null }> {
  override state = { error: null };
  static getDerivedStateFromError = ({ message }: Error) => ({ error: message });
  override render() {
    return this.state.error ?? this.props.children;
  }
}

test('code that fails to load is reported once, shows the error boundary, and can load later', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const reports = hearReports('greeting');
  const load = vi.fn(() => Promise.reject<{ Hello(): string }>(new Error('offline')));
  const lazy = lazyComponent(load, 'greeting');
  const Hello = lazy.component(({ Hello: Loaded }) => Loaded);
  const draw = async () =>
    (
      await mount(
        <Boundary>
          <Hello />
        </Boundary>,
      )
    ).container.textContent;
  expect([await draw(), await draw()]).toEqual(['offline', 'offline']);
  expect(reports).toEqual([[new Error('offline'), { area: 'greeting' }]]);

  load.mockResolvedValue({ Hello: () => 'Hello' });
  expect(await draw()).toBe('Hello');
});
