import { randomUUID } from 'node:crypto';
import { canvasLinkOf } from '../../foundation/model/links/canvasLinks.ts';
import { pngOf } from '../pictures/pngOf.ts';
import type { Script } from '../scripted-bot/turn.ts';
import { teamsOf } from '../world/teams.ts';
import { canvasesOf, notePageChange, putCanvas, storeIdOf } from './canvases.ts';
import { CANVAS_SAMPLES } from './canvasSamples.ts';

const FIELD = { width: 640, height: 240 };
const DRAWING = `<svg xmlns="http://www.w3.org/2000/svg" width="640" height="240"><rect width="640" height="240" fill="#86b7d8"/><path d="M0 130Q160 80 320 130T640 110V240H0Z" fill="#4f8a4c"/><path d="M0 190Q200 150 640 190V240H0Z" fill="#2f6a3a"/></svg>`;

/** `canvas`, `canvas 3d`: the Bot builds a page and gives its link. `canvas part` shows the beds of the last alone,
 * `canvas again` all of it between two paragraphs. `canvas edit` and `canvas delete` change it, by `canvas access` a
 * teammate changes who may see it, and by `canvas organization` the user has opened it on the website to all teams of
 * the organization. */
export const canvasScript: Script = async (turn) => {
  const { account, rest } = turn;
  const last = canvasesOf(account).findLast(({ isDeleted }) => !isDeleted);
  const linkOf = ({ title, id }: { title: string; id: string }) =>
    `[${title}](${canvasLinkOf(storeIdOf(account), id)})`;

  if (!last && ['again', 'part', 'edit', 'delete', 'organization'].includes(rest))
    return turn.say('There is no page yet. Write “canvas” first.');
  if (rest === 'delete' && last) {
    last.isDeleted = true;
    return turn.say('I deleted the page.');
  }
  if (rest === 'edit' && last) {
    last.script += `\ndocument.querySelector('#root').append('Changed by the Bot.');`;
    notePageChange(account, last, { nowMs: turn.now(), isContent: true });
    return turn.say(`I changed ${linkOf(last)}.`);
  }
  if (rest === 'again' && last)
    return turn.say(`This is how it looks now:\n\n${linkOf(last)}\n\nTell me what to change.`);
  if (rest === 'part' && last) {
    const target = { locator: { kind: 'active-user-store', canvasId: last.id }, widgetId: 'beds' };
    const message = { type: 'canvas', target, label: last.title };
    turn.transcript.append({ kind: 'send-message', streaming: false, message });
    return undefined;
  }
  if (rest === 'organization' && last) {
    Object.assign(last, { visibility: 'team', isOpenToOrganization: true, stateToken: randomUUID() });
    return turn.say(`Your organization can see ${linkOf(last)} now.`);
  }
  if (rest === 'access') {
    const person = teamsOf(account)
      .all.flatMap(({ people = [] }) => people)
      .find(({ userId }) => !last?.principals.some((one) => one.kind === 'user' && one.userId === userId));
    if (!last || !person) return turn.say('There is no page yet, or everybody in your team can see it.');
    // Long enough to open the list before it changes, and then to act on what it said.
    await turn.wait(4000);
    last.principals = [...last.principals, { kind: 'user', userId: person.userId }];
    last.stateToken = randomUUID();
    return turn.say(`A teammate has let ${person.displayName} see ${linkOf(last)}.`);
  }
  const source = CANVAS_SAMPLES[rest || 'garden'];
  if (!source) return turn.say(`I can build these: ${Object.keys(CANVAS_SAMPLES).join(', ')}.`);
  const path = turn.putFile({ name: 'field.png', bytes: await pngOf(DRAWING) });
  const canvas = putCanvas(
    account,
    {
      ...structuredClone(source),
      makerId: turn.speaker.id,
      assets: { 'field.png': { path, contentType: 'image/png', ...FIELD } },
    },
    turn.now(),
  );
  await turn.say(`Here is the page: ${linkOf(canvas)}`);
  const locator = { kind: 'store', storeId: storeIdOf(account), canvasId: canvas.id };
  turn.transcript.append({
    kind: 'send-message',
    streaming: false,
    message: { type: 'canvas', link: { locator, label: canvas.title } },
  });
  return undefined;
};
