import { expect, test } from 'vitest';
import type { CardPhotoRead } from '../../../../contracts/host/cardPhotos.ts';
import { hearReports } from '../../../platform/testing/hearReports.ts';
import { admitPhotos } from './admitPhotos.ts';
import { text } from './messages.ts';
import { readCardPhotoForForm } from './readForForm.ts';

const photo = (bytes = 1, type = 'image/png') => new File([new Uint8Array(bytes)], 'card', { type });
const blank = { outcome: 'read', number: '', expMonth: 0, expYear: 0, cardholderName: '' } as const;
const [visa, amex] = ['4000056655665556', '378282246310005'];

test.each<[Partial<CardPhotoRead & { outcome: 'read' }>, keyof typeof text, object | undefined]>([
  [
    { number: visa, expMonth: 4, expYear: 27, securityCode: '1234' },
    'filled',
    { cc_number: visa, cc_exp: '04/27' },
  ],
  [
    { number: amex, expMonth: 13, expYear: 27, securityCode: '1234' },
    'partlyFilled',
    { cc_number: amex, cc_csc: '1234' },
  ],
  [
    { number: '4000056655665557', cardholderName: ' Mira Vale ', securityCode: '123' },
    'partlyFilled',
    { cc_name: 'Mira Vale' },
  ],
  [{ cardholderName: 'THRU 04', expMonth: 1, expYear: 2100, securityCode: '123' }, 'notFound', undefined],
])('fills the form from a read of %o', async (read, message, values) => {
  const result = await readCardPhotoForForm(
    async () => ({ ...blank, ...read }),
    [photo()],
    new AbortController().signal,
  );
  expect([result?.message, result?.values]).toEqual([text[message], values]);
});

test('a failed photo read is shown and reported, a cancelled one isn’t', async () => {
  const reports = hearReports('card-photo-fill');
  const fail = () => Promise.reject(new Error('gone'));
  expect(await readCardPhotoForForm(fail, [photo()], AbortSignal.abort())).toBeUndefined();
  expect(reports).toEqual([]);
  expect(await readCardPhotoForForm(fail, [photo()], new AbortController().signal)).toEqual({
    message: text.failed,
    canRetry: true,
  });
  expect(reports).toHaveLength(1);
});

test.each([
  ['not_image', [photo(1, 'application/pdf'), photo()], 2],
  ['too_many', [photo(), photo(), photo(), photo()], 4],
  ['too_large', [photo(20 * 1024 * 1024), photo()], 2],
])('a photo refused as %s doesn’t keep the others from being added', (refusal, files, count) => {
  expect(admitPhotos([photo()], files)).toMatchObject({ refusal, photos: { length: count } });
});
