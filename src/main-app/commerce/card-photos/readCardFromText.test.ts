import { expect, test } from 'vitest';
import { readCardFromPhotoText } from './readCardFromText.ts';

const VISA = '4242 4242 4242 4242';
const FRONT = `HARBOUR BANK|${VISA}|MEMBER SINCE 09/19|VALID THRU 12/27|ADA LOVELACE`;

/** Takes photos as text with "|" between lines, and gives the card as "number expiry code name". */
function read(...photos: string[]) {
  const card = readCardFromPhotoText(photos.map((photo) => [photo.split('|').map((text) => ({ text }))]));
  if (card.outcome !== 'read') return card.outcome;
  const { number, expMonth, expYear, securityCode = '-', cardholderName } = card;
  return `${number || '-'} ${expMonth}/${expYear} ${securityCode} ${cardholderName}`.trim();
}

const ADA = (code: string) => `4242424242424242 12/27 ${code} ADA LOVELACE`;

test.each<[string, string[], string]>([
  ['a front', [FRONT], ADA('-')],
  ['front and back', [FRONT, 'Call 1-800-555-0100|4242 123'], ADA('123')],
  ['the number on both sides', [FRONT, `${VISA} 123`], ADA('123')],
  ['a code under its label', [FRONT, 'CVV|4242 123.'], ADA('123')],
  ['prose under the label', [FRONT, 'Security code|see page 123'], ADA('-')],
  ['codes that disagree', [FRONT, 'CVC 123', '456'], ADA('-')],
  ['the back of another card', [FRONT, '•••• 1881|CVV 999|EXP 01/31'], ADA('-')],
  ['a back with another expiry', [FRONT, '01/31|CVV 999'], ADA('-')],
  ['two cards', [FRONT, '5555 5555 5555 4444'], 'not_found'],
  ['letters for digits', ['4OOO O566 5566 5556|04/2031'], '4000056655665556 4/2031 -'],
  ['an upright card', ['3782|822463|10005|4021|01/22 01/28'], '378282246310005 1/28 4021'],
  ['a number broken at odd places', ['4242 42|42 4242 4242'], '4242424242424242 0/0 -'],
  ['a number run together with its code', ['4111111111111111124'], '4111111111111111 0/0 -'],
  ['a run that can be cut in two places', ['4242424242424242428|12/27'], '- 12/27 -'],
  ['a year under a label', ['3782 822463 10005|MEMBER SINCE|2019'], '378282246310005 0/0 -'],
  ['bare digits on an unrelated photo', ['3782 822463 10005', 'Room|1204'], '378282246310005 0/0 -'],
  ['bare dates that disagree', [`${VISA}|12/27`, '01/31'], '4242424242424242 0/0 -'],
  ['only a name', ['ADA LOVELACE|CVV 123'], '- 0/0 - ADA LOVELACE'],
  ['no card', ['a cat on a mat|1234 5678 9012 3456'], 'not_found'],
])('reads card photos with %s', (_, photos, want) => {
  expect(read(...photos)).toBe(want);
});
