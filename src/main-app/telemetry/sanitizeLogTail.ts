import { createHash } from 'node:crypto';
import { setImmediate as nextTurn } from 'node:timers/promises';

export interface SanitizedLogTail {
  rawTailSha256: string;
  rawTailBytes: number;
  sanitizedText: string;
  redactionCount: number;
}

export interface PathReplacement {
  path: string;
  by: string;
}

const CHUNK_LENGTH = 64 * 1024;
const REDACTED = '<redacted>';

/** Removes secrets and whatever identifies the user from a log. Long logs are processed in steps. */
export async function sanitizeLogTail(
  bytes: Uint8Array,
  { home, paths }: { home: string; paths: readonly PathReplacement[] },
): Promise<SanitizedLogTail> {
  const text = new TextDecoder().decode(bytes);
  const replacements = [...paths, { path: home, by: '~' }]
    .filter(({ path }) => path !== '')
    .sort((one, other) => other.path.length - one.path.length);
  const keys = { isOpen: beginsWithinKey(text) };
  let sanitizedText = keys.isOpen ? REDACTED : '';
  let redactionCount = keys.isOpen ? 1 : 0;

  const sanitize = (part: string): string => {
    let rest = part;
    const replace = (pattern: RegExp | string, by: string) => {
      rest = rest.replaceAll(pattern, (...match) => {
        redactionCount++;
        return by.replace('$1', () => String(match[1]));
      });
    };
    if (keys.isOpen || rest.includes('PRIVATE KEY-----')) {
      const masked = maskPrivateKeyBlocks(rest, keys);
      rest = masked.text;
      redactionCount += masked.count;
    }
    for (const { path, by } of replacements) replace(path, by);
    if (/\/(?:Users|home)\//.test(rest)) replace(/\/(?:Users|home)\/[^/\s"']+/g, '~');
    if (looksSecretBearing(rest)) for (const [pattern, by] of SECRETS) replace(pattern, by);
    return rest;
  };

  let carried = '';
  for (let at = 0; at < text.length; at += CHUNK_LENGTH) {
    const chunk = carried + text.slice(at, at + CHUNK_LENGTH);
    // Private keys are the only secrets that span several lines.
    const end = at + CHUNK_LENGTH < text.length ? chunk.lastIndexOf('\n') + 1 : chunk.length;
    sanitizedText += sanitize(chunk.slice(0, end));
    carried = chunk.slice(end);
    await nextTurn();
  }
  return {
    rawTailSha256: createHash('sha256').update(bytes).digest('hex'),
    rawTailBytes: bytes.byteLength,
    sanitizedText,
    redactionCount,
  };
}

const SECRET_WORDS = [
  ...[
    '://',
    'bearer',
    'basic',
    'negotiate',
    'ntlm',
    'digest',
    'token',
    'secret',
    'password',
    'passwd',
    'pwd',
  ],
  ...[
    'api_key',
    'api-key',
    'apikey',
    'access_key',
    'access-key',
    'accesskey',
    'auth',
    'cookie',
    'credential',
  ],
  ...[
    'private_key',
    'private-key',
    'ghp_',
    'gho_',
    'ghu_',
    'ghs_',
    'ghr_',
    'github_pat_',
    'xox',
    'npm_',
    'sk-',
  ],
];
const SECRET_BEGINNINGS = ['AKIA', 'ASIA', 'eyJ'];

const SECRETS: readonly (readonly [RegExp, string])[] = [
  [/(:\/\/)[^\s/@"']+(?=@)/g, `$1${REDACTED}`],
  [/(:\/\/[^\s?#"']+[?#])[^\s"']+/g, `$1${REDACTED}`],
  [/(\b(?:set-cookie|cookie|(?:proxy-)?authorization)["']?\s*[:=]\s*)[^\r\n]+/gi, `$1${REDACTED}`],
  [/(\b(?:bearer|basic|negotiate|ntlm|digest)\s+)[\w.~+/=-]{8,}/gi, `$1${REDACTED}`],
  [
    /((?:token|secret|password|passwd|pwd|(?:api|access|private)[_-]?key|auth|credentials?)["']?\s*[:=]\s*)(?!<redacted>)(?:"[^"\r\n]*"|'[^'\r\n]*'|[^\s,;]+)/gi,
    `$1${REDACTED}`,
  ],
  [/\b(?:gh[pousr]_|github_pat_|npm_|sk-|xox[a-z]-)[\w-]{10,}/gi, REDACTED],
  [/\b(?:AKIA|ASIA)[0-9A-Z]{12,}/g, REDACTED],
  [/\beyJ[\w-]+(?:\.[\w-]+)*/g, REDACTED],
];

/** Tells quickly whether the patterns are worth trying. */
function looksSecretBearing(text: string): boolean {
  const lower = text.toLowerCase();
  return (
    SECRET_WORDS.some((word) => lower.includes(word)) || SECRET_BEGINNINGS.some((word) => text.includes(word))
  );
}

const KEY_BEGINS = /-----BEGIN [A-Z0-9 ]*PRIVATE KEY-----/;
const KEY_ENDS = /-----END [A-Z0-9 ]*PRIVATE KEY-----/;
/** What follows a key's beginning: a line of it, or nothing if the rest comes with the next part. */
const KEY_MATERIAL = /^\s*$|^\s*[A-Za-z0-9+/=]{16,}\s*$/m;

function beginsWithinKey(text: string): boolean {
  const end = text.search(KEY_ENDS);
  const begin = text.search(KEY_BEGINS);
  return end >= 0 && (begin < 0 || end < begin);
}

/** `state` says whether a key continues from the previous part. */
function maskPrivateKeyBlocks(part: string, state: { isOpen: boolean }): { text: string; count: number } {
  let [text, count, rest] = ['', 0, part];
  for (;;) {
    if (state.isOpen) {
      const end = KEY_ENDS.exec(rest);
      if (!end) return { text, count };
      rest = rest.slice(end.index + end[0].length);
      state.isOpen = false;
    }
    const begin = KEY_BEGINS.exec(rest);
    if (!begin) return { text: text + rest, count };
    text += rest.slice(0, begin.index) + REDACTED;
    count++;
    rest = rest.slice(begin.index + begin[0].length);
    state.isOpen = KEY_ENDS.test(rest) || KEY_MATERIAL.test(rest);
  }
}
