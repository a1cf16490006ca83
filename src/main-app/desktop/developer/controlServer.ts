import { once } from 'node:events';
import { createServer, type IncomingMessage } from 'node:http';
import { text as readText } from 'node:stream/consumers';
import { errorMessage } from '../../../foundation/errors/errorText.ts';
import { parseJsonOrUndefined } from '../../../foundation/validate/json.ts';
import { isLoopbackHostname } from '../../../foundation/validate/webUrl.ts';

/** Controls by request, such as `GET /state` or `POST /reload`. What a control needs comes as JSON. */
export type DevControls = Readonly<Record<string, (body: unknown) => unknown>>;

/** Lets a developer's tools steer the app. Gives the port, and what closes it. */
export async function startControlServer(port: number, controls: DevControls) {
  const server = createServer((request, response) => {
    void answer(request, controls)
      .catch((error: unknown) => ({ status: 500, body: { error: errorMessage(error) } }))
      .then(({ status, body }) => {
        response.writeHead(status, { 'content-type': 'application/json' });
        response.end(JSON.stringify(body ?? null));
      });
  });
  server.listen(port, '127.0.0.1');
  await once(server, 'listening');
  return server;
}

async function answer(request: IncomingMessage, controls: DevControls) {
  // Any web page can reach a port of this computer. It gives itself away by its origin, or by the host's name.
  const host = URL.parse(`http://${request.headers.host}`)?.hostname ?? '';
  if (request.headers.origin !== undefined || !isLoopbackHostname(host))
    return { status: 403, body: { error: 'Web pages can’t use these controls.' } };
  const name = `${request.method} ${request.url}`;
  const control = Object.hasOwn(controls, name) ? controls[name] : undefined;
  if (!control) return { status: 404, body: { controls: Object.keys(controls) } };
  return { status: 200, body: await control(parseJsonOrUndefined(await readText(request))) };
}
