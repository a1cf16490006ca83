import { expect, onTestFinished, test, vi } from 'vitest';
import type { AppWindow } from '../../contract/windows.ts';
import { createPickers, type PickerParts } from './pickers.ts';

test('the window below a dialog asks for the focus until the dialog has it, and no longer', async () => {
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

test('a target is asked for once, though the user presses again until the dialog is there', async () => {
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
