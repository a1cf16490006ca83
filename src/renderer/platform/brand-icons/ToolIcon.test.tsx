import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test, vi } from 'vitest';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { ToolIcon } from './ToolIcon.tsx';

test('a letter stands in for a logo only until it has loaded once', async () => {
  vi.spyOn(HTMLImageElement.prototype, 'decode').mockResolvedValue();
  const icon = <ToolIcon name="Harbour" iconUrl="https://harbour.test/logo.png" size={20} />;
  const firstDrawing = () => (renderToStaticMarkup(icon).includes('<img') ? 'logo' : 'letter');
  expect(firstDrawing()).toBe('letter');
  const { container } = await mount(icon);
  await vi.waitFor(() => expect(container.querySelector('img')).not.toBeNull());
  expect(firstDrawing()).toBe('logo');
});
