import type { IncomingMessage, ServerResponse } from 'node:http';
import type { PausedRequest } from '../browser/protocol.ts';
import { APP_ORIGIN, KEPT_FILES_ORIGIN } from './addresses.ts';
import type { AnswerFile } from './appFiles.ts';
import { sendResponse } from './webExchange.ts';

/** The build names these files after what they hold. */
const FOLDER = '/assets/';

/**
 * Where the browser finds a script or style sheet of the pages, and may keep it; null for anything else. From the second
 * start on it asks nobody, and has the script as it was compiled then, which it keeps only for what comes from its own
 * cache. From the loopback server, a new window is now and then refused its style sheets, though the page may ask there.
 */
export const keptAddressOf = ({ resourceType }: PausedRequest, path: string): string | null =>
  /^(?:Script|Stylesheet)$/.test(resourceType) && path.startsWith(FOLDER) ? KEPT_FILES_ORIGIN + path : null;

/** Answers a request that the browser has sent to its proxy, if it is for such a file. There are no secrets in them. */
export type AnswerKept = (asked: IncomingMessage, answer: ServerResponse) => boolean;

export function createKeptFiles(answerFile: AnswerFile): AnswerKept {
  const send = async (path: string, answer: ServerResponse) => {
    const response = path.startsWith(FOLDER) ? await answerFile(path) : null;
    if (!response) return void answer.writeHead(404).end();
    response.headers.set('access-control-allow-origin', APP_ORIGIN);
    response.headers.set('cache-control', 'max-age=31536000, immutable');
    await sendResponse(response, answer);
  };
  return (asked, answer) => {
    const url = URL.parse(asked.url ?? '');
    if (url?.origin !== KEPT_FILES_ORIGIN) return false;
    send(url.pathname, answer).catch(() => answer.destroy());
    return true;
  };
}
