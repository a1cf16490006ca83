import { expect, test } from 'vitest';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { TextWithIsolatedToken } from './TextWithIsolatedToken.tsx';

test.each([
  ['Ask Nora, not Nora', 'Nora', 'Ask <bdi dir="auto">Nora</bdi>, not Nora'],
  ['Ask Nora', 'nora', 'Ask Nora'],
  ['Ask Nora', '', 'Ask Nora'],
])('in "%s", the first "%s" is set apart, if there is one', async (text, token, want) => {
  const { container } = await mount(<TextWithIsolatedToken text={text} token={token} dir="auto" />);
  expect(container.innerHTML).toBe(want);
});
