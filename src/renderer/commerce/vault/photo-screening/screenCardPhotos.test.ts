import { expect, test } from 'vitest';
import { realClock } from '../../../../foundation/clock.ts';
import { CARD_PHOTOS_GATE, createCardPhotoScreen, VAULT_GATE } from './screenCardPhotos.ts';

const image = (name: string, type = 'image/png') => new File([name], name, { type });

test.each<[string, { canScreen?: boolean; gates?: string[]; type?: string }, string[], string[]]>([
  ['the card is found among images', {}, ['card'], [VAULT_GATE, CARD_PHOTOS_GATE]],
  ['images are looked at only on a Mac', { canScreen: false }, [], []],
  ['only images are looked at', { type: 'application/pdf' }, [], []],
  ['the inner gate is asked for only within the outer one', { gates: [CARD_PHOTOS_GATE] }, [], [VAULT_GATE]],
  ['both gates are needed', { gates: [VAULT_GATE] }, [], [VAULT_GATE, CARD_PHOTOS_GATE]],
])('%s', async (_, { canScreen = true, gates = [VAULT_GATE, CARD_PHOTOS_GATE], type }, found, exposed) => {
  const logged: string[] = [];
  const screen = createCardPhotoScreen({
    clock: realClock,
    experiments: {
      isGateOn: (gate) => gates.includes(gate),
      logGateExposure: (gate) => void logged.push(gate),
    },
    cardPhotos: {
      canScreen,
      async screenCardImage({ image: bytes }) {
        const name = new TextDecoder().decode(bytes);
        if (name === 'broken') throw new Error('unreadable');
        return name === 'card' ? 'card' : 'not_card';
      },
    },
  });
  const cards = await screen(['broken', 'card', 'cat'].map((name) => image(name, type)));
  expect([[...cards].map(({ name }) => name), logged]).toEqual([found, exposed]);
});
