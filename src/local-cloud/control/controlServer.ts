import { errorMessage } from '../../foundation/errors/errorText.ts';
import { answerJson, type Handler, readRecord, type Request, type Response } from '../serving/loopback.ts';
import type { CloudControl } from './control.ts';

/** Offers the control to other processes that know its address; the key in it keeps web pages out. */
export function createControlHandler(control: CloudControl, key: string): Handler {
  const operations = control as unknown as Record<string, (argument: unknown) => Promise<unknown>>;
  const serve = async (request: Request, response: Response) => {
    const [, givenKey, name = ''] = (request.url ?? '').split('/');
    const operation = givenKey === key && Object.hasOwn(operations, name) ? operations[name] : undefined;
    if (!operation) return answerJson(response, 404, { error: 'There is no such operation.' });
    try {
      answerJson(response, 200, await operation(await readRecord(request)));
    } catch (error) {
      answerJson(response, 400, { error: errorMessage(error) });
    }
  };
  return (request, response) => void serve(request, response);
}
