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
  /** Ignores every wish to close, as while a payment is under way. */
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

test('a dialog of an account that has gone shuts, whatever its owner says', async () => {
  const { told, show } = await showPayment();
  expect(dialog()).not.toBeNull();
  await show({ isShut: true });
  expect([dialog(), told]).toEqual([null, ['forced-close']]);
  await show({ isShut: false });
  expect(dialog()).toBeNull();
});

test('Escape is for the topmost layer of the page', async () => {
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
