import { isCommandServer } from '../../../foundation/mcp/mcpConfig.ts';
import { isSameMcpServer } from '../../../foundation/mcp/sameServer.ts';
import { validateMcpServerName } from '../../../foundation/mcp/serverName.ts';
import { isAllowedMcpServerUrl } from '../../../foundation/mcp/serverUrl.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { checkHttpUrl } from '../../platform/ui-kit/fields/checkHttpUrl.ts';
import {
  type CustomServer,
  type CustomServerProblem,
  normalizeCustomServer,
  validateCustomServer,
} from './customServer.ts';
import { text } from './messages.ts';
import type { Pair } from './serverFields.ts';

/** What has to be mended before the server can be saved, and in which field. */
export interface FormProblem {
  field: 'name' | 'transport' | 'pairs' | 'signInApp' | 'json';
  text: string;
}

/** What keeps a server from being saved. `stored` is the one that it replaces. */
export function problemOf(
  say: Texts['say'],
  server: CustomServer,
  {
    existingServerNames,
    stored,
  }: { existingServerNames: readonly string[]; stored?: CustomServer | undefined },
): FormProblem | null {
  const { name, config } = server;
  const code = validateCustomServer(server)?.code;
  if (code === 'no_transport')
    return { field: 'transport', text: say(isCommandServer(config) ? text.noCommand : text.noUrl) };
  if (code === 'client_id_required') return { field: 'signInApp', text: say(text.client_id_required) };
  if (code) return { field: 'name', text: say(text.empty_name) };
  if (!canBeNamed(name)) return { field: 'name', text: say(text.refusedName) };
  if (!isCommandServer(config)) {
    const address = checkHttpUrl(config.url);
    if (!address.ok && address.reason !== 'empty')
      return { field: 'transport', text: say(text[address.reason]) };
    const normalized = normalizeCustomServer(config);
    if (!isCommandServer(normalized) && !isAllowedMcpServerUrl(normalized.url)) {
      const isLogin = holdsLogin(normalized.url);
      return { field: 'transport', text: say(isLogin ? text.loginInAddress : text.refusedAddress) };
    }
  }
  if (existingServerNames.some((one) => isSameName(one, name)))
    return { field: 'name', text: say(text.duplicate_name, { name }) };
  if (stored && takesSecretsElsewhere(stored, server))
    return { field: 'pairs', text: say(text.storedForOther) };
  return null;
}

/** What can't be read, quoting the user's own words. */
export function jsonProblemText(
  { code, part = '' }: CustomServerProblem,
  { say }: Pick<Texts, 'say'>,
): string {
  switch (code) {
    case 'not_an_object':
    case 'no_server':
    case 'many_servers':
    case 'unknown_type':
    case 'unknown_wrapper':
      return say(text[code], { part });
    default:
      return say(text.invalid_json);
  }
}

function canBeNamed(name: string): boolean {
  try {
    return validateMcpServerName(name) !== '';
  } catch {
    return false;
  }
}

const holdsLogin = (address: string) => {
  const url = URL.parse(address);
  return url !== null && (url.username !== '' || url.password !== '');
};

/** People don't tell servers apart by case. */
const isSameName = (one: string, other: string) => one.trim().toLowerCase() === other.trim().toLowerCase();

/** A secret that nobody has typed anew belongs to the server that it was stored for. */
function takesSecretsElsewhere({ config: before }: CustomServer, { config: after }: CustomServer): boolean {
  if (isSameMcpServer(before, after)) return false;
  const secretsOf = (config: CustomServer['config']) =>
    isCommandServer(config)
      ? Object.entries(config.env ?? {})
      : [...Object.entries(config.headers ?? {}), ['', config.auth?.CLIENT_SECRET ?? '']];
  const known = new Set(secretsOf(before).map(([, value]) => value));
  return secretsOf(after).some(([, value]) => value !== '' && known.has(value));
}

export const hasValueWithoutKey = (pairs: readonly Pair[]): boolean =>
  pairs.some(({ key, value }) => key.trim() === '' && value.trim() !== '');
