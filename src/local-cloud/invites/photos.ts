import type { HandlerContext } from '@connectrpc/connect';
import { paintScenery } from '../scripted-bot/sample-files/scenery.ts';
import type { CallHandler } from '../serving/desk.ts';
import { rhys } from '../world/setup/everydayTeam.ts';

export const PHOTO_PATH = '/people/rhys.jpg';

/** Only Rhys has a photo. The backend serves it, since the app fetches from no other local address. */
export const photoUrlOf = (userId: number, context: HandlerContext) =>
  userId === rhys.userId ? new URL(PHOTO_PATH, context.url).href : '';

export const servePhoto: CallHandler = async (_, response) => {
  const photo = await paintScenery({ width: 128, height: 128, daytime: 0.15 });
  response.writeHead(200, { 'content-type': 'image/jpeg' }).end(photo);
};
