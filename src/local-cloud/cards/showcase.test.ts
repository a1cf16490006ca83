import { afterAll, expect, test } from 'vitest';
import { readCardListItem } from '../../card-formats/cardList.ts';
import { type PictureAddress, pictureAddressAt } from '../pictures/pictures.ts';
import { startLocalCloud } from '../startLocalCloud.ts';
import { showcase } from './showcase.ts';

const cloud = await startLocalCloud();
afterAll(() => cloud.stop());
const addressOf = pictureAddressAt(cloud.addresses.website);

test.each(Object.entries(showcase))(
  'the app reads the %s card, and its pictures are served',
  async (_, show) => {
    const urls: string[] = [];
    const picture: PictureAddress = (...wish) => {
      urls.push(addressOf(...wish));
      return addressOf(...wish);
    };
    const read = JSON.stringify(
      readCardListItem({ card: show({ picture, nowMs: Date.now(), variant: '' }).card }),
    );
    expect(read).toBeDefined();
    for (const url of urls) {
      expect(read).toContain(url);
      expect((await fetch(url)).headers.get('content-type')).toMatch(/^image\//);
    }
  },
);
