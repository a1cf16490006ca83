import { expect, onTestFinished, test, vi } from 'vitest';
import type { AppWindow } from '../../contract/windows.ts';
import { createPickers, type PickerParts } from './pickers.ts';

test('the window below a file dialog asks for the focus only until the dialog has it', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const chosen = Promise.withResolvers<string | null>();
  const focus = vi.fn();
  const over = { state: { isFocused: true }, systemNumber: () => 7, focus };
  const { pickTarget } = createPickers({
    fileChooser: () => chosen.promise,
    folder: () => '/home/ada/Downloads',
  } as unknown as PickerParts);
  const picked = pickTarget({ over: over as unknown as AppWindow, suggestedName: 'tides.pdf' });
  await vi.advanceTimersByTimeAsync(1000);
  expect(focus).toHaveBeenCalled();

  over.state.isFocused = false;
  await vi.advanceTimersByTimeAsync(1000);
  focus.mockClear();
  // Back in the window, the user may type there.
  over.state.isFocused = true;
  await vi.advanceTimersByTimeAsync(1000);
  expect(focus).not.toHaveBeenCalled();
  chosen.resolve('/home/ada/tides.pdf');
  expect(await picked).toBe('/home/ada/tides.pdf');
});

test('only one save dialog opens, even if the user presses again before it appears', async () => {
  const chosen = Promise.withResolvers<string | null>();
  const fileChooser = vi.fn(() => chosen.promise);
  const folder = () => '/home/ada/Downloads';
  const { pickTarget } = createPickers({ fileChooser, folder } as unknown as PickerParts);
  const picked = pickTarget({ suggestedName: 'tides.pdf' });
  expect(await pickTarget({ suggestedName: 'tides.pdf' })).toBeNull();
  chosen.resolve('/home/ada/tides.pdf');
  expect(await picked).toBe('/home/ada/tides.pdf');
  // Once it is saved, they may want a copy elsewhere.
  await pickTarget({ suggestedName: 'tides.pdf' });
  expect(fileChooser).toHaveBeenCalledTimes(2);
});
