import { type Clock, delayWith, realClock } from '../../foundation/clock.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { answerFault } from './answerFault.ts';
import type { CallRecord, RecordedCall } from './callRecord.ts';
import type { Faults } from './faults.ts';
import { answerJson, type Handler, readRecord, type Request, type Response } from './loopback.ts';

/** Notes what a call asked for, once it has been read. */
export type NoteCall = (details?: Pick<RecordedCall, 'account' | 'body' | 'isUnserved'>) => void;

/** Notes calls as those of the account whose token came with them. */
export const noteFor = (note: NoteCall, account: CloudAccount | undefined): NoteCall =>
  account ? (details) => note({ account: account.identity.email, ...details }) : note;

export type CallHandler = (request: Request, response: Response, note: NoteCall) => void | Promise<void>;

/** Every call to the cloud passes here: it is recorded, and meets the fault that was set for it. */
export interface Desk {
  take(
    server: RecordedCall['server'],
    handler: CallHandler,
    /** Reads the body of calls that the handler never sees. */
    readBody?: (request: Request) => Promise<unknown>,
  ): Handler;
}

/**
 * Answers take time, and those to calls that were sent together arrive in an order of their own. The same call always
 * takes the same time, so that tests can be repeated.
 */
const travelMsOf = (call: string) => 2 + (Buffer.from(call).reduce((sum, byte) => sum + byte, 0) % 8);

export function createDesk(deps: {
  record: CallRecord;
  faults: Faults;
  clock: Clock;
  /** Called after each handled call, since it may have changed the world. */
  answered: () => void;
}): Desk {
  const { record, faults, clock } = deps;
  return {
    take(server, handler, readBody = readRecord) {
      const serve = async (request: Request, response: Response) => {
        const call = callNameOf(request.url ?? '/');
        const headers = plainHeaders(request);
        const note: NoteCall = (details) =>
          record.add({ server, call, atMs: clock.now(), headers, ...details });
        const fault = faults.take(call);
        // Asked for at once, since the faults may be cleared while the call travels.
        const untilCleared = faults.whenCleared();
        // In real time: a test that moves the clock by hand doesn't mean to hold up every call.
        await delayWith(realClock, travelMsOf(call));
        response.setHeader('date', new Date(clock.now()).toUTCString());
        try {
          if (fault?.kind === 'answer') {
            // A two-way stream may go on until it is answered, so its body isn't read.
            note(request.httpVersionMajor === 2 ? {} : { body: await readBody(request) });
            return answerFault(request, response, fault);
          }
          if (fault?.kind === 'wait') await delayWith(clock, fault.ms);
          if (fault?.kind === 'lose-reply') loseReply(response);
          if (fault?.kind === 'hold-reply') holdReply(response, untilCleared);
          await handler(request, response, note);
          deps.answered();
        } catch (error) {
          if (!response.headersSent) answerJson(response, 500, { error: String(error) });
          else response.destroy();
        }
      };
      return (request, response) => void serve(request, response);
    },
  };
}

/** The method of a service, the command of the gateway, or else the whole path. */
export function callNameOf(url: string): string {
  const path = url.split('?', 1)[0] ?? '';
  return path.match(/^\/(?:duzaziru\.v1\.\w+|orvo_build_billing\.\w+|v1\/commands)\/(\w+)$/)?.[1] ?? path;
}

const plainHeaders = ({ headers }: Request) =>
  Object.fromEntries(
    Object.entries(headers).map(([name, value]) => [
      name,
      Array.isArray(value) ? value.join(', ') : `${value}`,
    ]),
  );

/**
 * Holds back the whole reply: a client that got the body would reuse the connection, and its next call would be held
 * instead.
 */
function holdReply(response: Response, until: Promise<void>): void {
  const { write, end } = response;
  const writeLater = (...args: Parameters<Response['write']>) => {
    void until.then(() => write.apply(response, args));
    return true;
  };
  const endLater = (...args: Parameters<Response['end']>) => {
    void until.then(() => end.apply(response, args));
    return response;
  };
  Object.assign(response, { write: writeLater, end: endLater });
}

function loseReply(response: Response): void {
  const hangUp = () => {
    response.destroy();
    return response;
  };
  Object.assign(response, { writeHead: () => response, write: hangUp, end: hangUp });
}
