import { act, useState } from 'react';
import { expect, test } from 'vitest';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { getCommerceI18n } from '../../texts/i18n.ts';
import { TranslationProvider } from '../../texts/translation.tsx';
import { Modal } from './Modal.ts';
import { type ModalSurroundings, ModalSurroundingsContext } from './modalSurroundings.ts';

const dialog = () => document.querySelector<HTMLElement>('[data-slot="zellds-modal-surface"][data-open]');

async function showPayment() {
  const told: string[] = [];
  /** Stays open whenever it is asked to close, like a dialog whose payment is under way. */
  function Payment() {
    const [isOpen] = useState(true);
    return (
      <Modal open={isOpen} onOpenChange={(_, { reason }) => told.push(reason)}>
        <Modal.Content>
          <Modal.Header>
            <Modal.Title>Paying</Modal.Title>
          </Modal.Header>
        </Modal.Content>
      </Modal>
    );
  }
  const inside = (surroundings: ModalSurroundings) => (
    <ModalSurroundingsContext value={surroundings}>
      <TranslationProvider i18n={getCommerceI18n('en').instance}>
        <Payment />
      </TranslationProvider>
    </ModalSurroundingsContext>
  );
  const { render } = await mount(inside({}));
  const show = (surroundings: ModalSurroundings) => render(inside(surroundings));
  return { told, show };
}

test('a dialog closes when its account is gone, even if its owner wants it open', async () => {
  const { told, show } = await showPayment();
  expect(dialog()).not.toBeNull();
  await show({ isShut: true });
  expect([dialog(), told]).toEqual([null, ['forced-close']]);
  await show({ isShut: false });
  expect(dialog()).toBeNull();
});

test('Escape closes a dialog only if it is the topmost layer', async () => {
  const { told, show } = await showPayment();
  let isTop = false;
  await show({ joinStack: () => ({ isTop: () => isTop, leave() {} }) });
  const escape = () =>
    act(async () =>
      dialog()!.dispatchEvent(
        new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true }),
      ),
    );
  await escape();
  expect(told).toEqual([]);
  isTop = true;
  await escape();
  expect(told).toEqual(['escape-key']);
});
