import { afterEach, expect, test, vi } from 'vitest';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { sharePromptFromOutside } from '../../../client/send/drafts/promptFromOutside.ts';
import { usePromptFromOutside } from './usePromptFromOutside.ts';

afterEach(() => vi.restoreAllMocks());

test('Enter opens no other chat from a row that gets the focus back late, as a dialog closes for a link', async () => {
  const drafts = sharePromptFromOutside();
  drafts.noteFilledFromOutside('wren');
  const now = vi.spyOn(performance, 'now').mockReturnValue(0);
  const Chat = () => {
    usePromptFromOutside({ drafts } as Parameters<typeof usePromptFromOutside>[0], 'wren');
    return (
      <>
        <button type="button">Marlow</button>
        <div role="dialog">
          <button type="button">OK</button>
        </div>
      </>
    );
  };
  const { container } = await mount(<Chat />);
  const [row, answer] = container.querySelectorAll('button');
  now.mockReturnValue(5000);
  const takes = (key: string) =>
    document.activeElement?.dispatchEvent(
      new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }),
    );

  row?.focus();
  expect(takes('Enter')).toBe(false);
  // A question that has come up since is the user's to answer.
  answer?.focus();
  expect(takes('Enter')).toBe(true);
  drafts.dispose();
});
