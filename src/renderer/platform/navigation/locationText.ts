import { attemptSync } from '../../../foundation/attemptSync.ts';
import { canonicalJson } from './canonicalJson.ts';
import type { EntrypointCatalog } from './entrypointCatalog.ts';
import { type EntrypointLink, linkKey, MAX_LOCATION_LENGTH } from './entrypointLink.ts';
import { SURFACE_NAME } from './surfaces.ts';

export type LocationRejectionReason =
  | 'not-a-string'
  | 'empty'
  | 'over-length'
  | 'grammar'
  | 'surface'
  | 'entrypoint'
  | 'params-undeclared'
  | 'params-json';

export interface LocationRejection {
  readonly ok: false;
  readonly reason: LocationRejectionReason;
}

export type ParsedLocation =
  { readonly ok: true; readonly link: EntrypointLink; readonly text: string } | LocationRejection;

/** Reads a text such as `overlay:settings?{"pane":"usage"}`. */
export function parseLocationText(
  catalog: Pick<EntrypointCatalog, 'surfaces' | 'entrypointsById'>,
  text: unknown,
): ParsedLocation {
  const reject = (reason: LocationRejectionReason): LocationRejection => ({ ok: false, reason });
  if (typeof text !== 'string') return reject('not-a-string');
  if (text === '') return reject('empty');
  if (text.length > MAX_LOCATION_LENGTH) return reject('over-length');

  const queryAt = text.indexOf('?');
  const head = queryAt < 0 ? text : text.slice(0, queryAt);
  const colonAt = head.indexOf(':');
  const [surface, id] = [head.slice(0, colonAt), head.slice(colonAt + 1)];
  if (colonAt < 0 || !SURFACE_NAME.test(surface) || id === '') return reject('grammar');
  if (!Object.hasOwn(catalog.surfaces.kinds, surface)) return reject('surface');
  const entrypoint = Object.hasOwn(catalog.entrypointsById, id) ? catalog.entrypointsById[id] : undefined;
  if (entrypoint?.surface !== surface) return reject('entrypoint');

  const accept = (link: EntrypointLink) => ({ ok: true, link, text: linkKey(link) }) as const;
  if (queryAt < 0) return accept(entrypoint.handle.link());
  if (!entrypoint.params) return reject('params-undeclared');
  const params = attemptSync(() => canonicalJson(JSON.parse(text.slice(queryAt + 1))));
  if (!params.ok || !params.value) return reject('params-json');
  return accept(entrypoint.handle.link(params.value.value));
}
