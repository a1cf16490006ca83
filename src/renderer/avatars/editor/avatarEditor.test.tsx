import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { defaultCrop } from './crop.ts';
import { type AvatarGeneration, createLookOrder, runAvatarGeneration } from './generation.ts';
import { downscaledSizeOf } from './imagePipeline.ts';
import { createPanGesture, panCrop } from './pan.ts';
import { restoreFocusOnClose } from './restoreFocusOnClose.ts';

/** The test's DOM decodes no pictures. */
class DecodedImage {
  naturalWidth = 600;
  naturalHeight = 400;
  async decode() {}
}
beforeEach(() => void vi.stubGlobal('Image', DecodedImage));
afterEach(() => void vi.unstubAllGlobals());

test.each([
  [4000, 1000, { width: 1024, height: 256 }],
  [9000, 1, { width: 1024, height: 1 }],
  [1024, 1024, null],
])('a picture of %i by %i is scaled to %o', (width, height, size) => {
  expect(downscaledSizeOf({ width, height })).toEqual(size);
});

test('a pan follows its own pointer, moves the crop against it, and stops at the edge', () => {
  const size = { width: 960, height: 480 };
  const gesture = createPanGesture();
  gesture.begin({ pointerId: 1, clientX: 100, clientY: 100 });
  gesture.begin({ pointerId: 2, clientX: 0, clientY: 0 });
  gesture.end({ pointerId: 2 });
  expect(gesture.move({ pointerId: 2, clientX: 50, clientY: 50 })).toBeNull();
  const movement = gesture.move({ pointerId: 1, clientX: 110, clientY: 105 })!;
  expect(panCrop(size, defaultCrop(size), movement)).toEqual({ zoom: 1, centerX: 460, centerY: 240 });
  expect(panCrop(size, { ...defaultCrop(size), zoom: 2 }, movement)).toEqual({
    zoom: 2,
    centerX: 470,
    centerY: 235,
  });
});

function openEditor() {
  const editor = {
    selectionSeqRef: { current: 0 },
    isEditorClosed: vi.fn(() => false),
    commitDismissedResult: vi.fn<AvatarGeneration['commitDismissedResult']>(async () => {}),
    setCandidate: vi.fn<AvatarGeneration['setCandidate']>(),
    setError: vi.fn(),
    setIsGenerating: vi.fn(),
  };
  const generate = () => {
    const answer = Promise.withResolvers<string>();
    return {
      ...answer,
      ended: runAvatarGeneration({ ...editor, description: 'a fox', generateImage: () => answer.promise }),
    };
  };
  return { editor, generate };
}

test('only the latest generation changes the editor', async () => {
  const { editor, generate } = openEditor();
  const [failing, late, latest] = [generate(), generate(), generate()];
  failing.reject(new Error('no'));
  late.resolve('data:late');
  await Promise.all([failing.ended, late.ended]);
  expect(editor.setIsGenerating).not.toHaveBeenCalled();
  latest.resolve('data:latest');
  await latest.ended;
  expect(editor.setCandidate.mock.calls.map(([{ source }]) => source.dataUrl)).toEqual(['data:latest']);
  expect(editor.setError).not.toHaveBeenCalled();
  expect(editor.setIsGenerating).toHaveBeenCalledWith(false);
});

test('a picture that comes after the editor closed is saved, unless the user chose another since', async () => {
  const { editor, generate } = openEditor();
  const [superseded, latest] = [generate(), generate()];
  editor.isEditorClosed.mockReturnValue(true);
  superseded.resolve('data:old');
  latest.resolve('data:new');
  await Promise.all([superseded.ended, latest.ended]);
  expect(editor.commitDismissedResult.mock.calls).toEqual([
    [{ dataUrl: 'data:new', width: 600, height: 400 }],
  ]);
  expect(editor.setCandidate).not.toHaveBeenCalled();
});

test('a late picture replaces only what was saved before it was asked for', () => {
  const looks = createLookOrder();
  const [fox, owl, hat] = [looks.choose(), looks.choose(), looks.choose()];
  expect([looks.admit('juniper', fox), looks.admit('juniper', hat)]).toEqual([true, true]);
  expect([looks.admit('juniper', owl), looks.admit('wren', owl)]).toEqual([false, true]);
});

test.each([
  ['goes back to the opener', ['opener'], ['inside'], 'opener'],
  ['stays where the user has put it', ['opener'], ['inside', 'other'], 'other'],
  ['goes to what took it first, when nothing had it', [], ['other', 'inside'], 'other'],
])('on closing, the focus %s', (_, before, during, last) => {
  document.body.innerHTML = '<input id="opener"><input id="other"><div><input id="inside"></div>';
  for (const id of before) document.getElementById(id)!.focus();
  const close = restoreFocusOnClose(document.querySelector('div')!);
  for (const id of during) document.getElementById(id)!.focus();
  close();
  const focused = document.activeElement?.id;
  document.body.replaceChildren();
  expect(focused).toBe(last);
});
