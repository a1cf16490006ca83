import { parse } from 'yaml';
import { attemptSync } from '../../../../../foundation/attemptSync.ts';
import { errorMessage } from '../../../../../foundation/errors/errorText.ts';
import { isPlainRecord } from '../../../../../foundation/validate/records.ts';
import { type PositionMap, replaceMapped } from './positionMap.ts';
import { TrelkSyntaxError } from './syntaxError.ts';

export interface PreprocessedSource {
  text: string;
  withComments: string;
  title: string | undefined;
  config: Record<string, unknown>;
  /** How many line breaks were removed with the front matter. */
  lineOffset: number;
}

const TAG = /<[a-z][a-z\d]*(?: +[\w-]+(?:=(?:"[^"\n]*"|'[^'\n]*'|[^\s"'<>]+))?)+ *\/?>/gi;
const ATTRIBUTE_VALUE = /=(?:"[^"]*"|'[^']*'|([^\s"'<>]+))/g;
const FRONT_MATTER = /^\n*([ \t]*)---[ \t]*\n((?:.*\n)*?)\1---[ \t]*(?:\n|$)/g;
const DIRECTIVE = /%%\{([^]*?)\}%%/g;
const COMMENT = /^[ \t]*%%.*\n?|[ \t]%%[^"\n\])}]*$/gm;

/** Plain data only, and no aliases: a few lines of them can stand for gigabytes. */
const readYaml = (text: string) =>
  attemptSync((): unknown => parse(text, { maxAliasCount: 0, logLevel: 'error' }));

export function preprocessDiagramSource(source: string, map: PositionMap = []): PreprocessedSource {
  let text = replaceMapped(source, /^\ufeff|\r(?=\n)/g, map).replaceAll('\r', '\n');
  text = replaceMapped(text, TAG, map, ([tag]) =>
    tag.replace(ATTRIBUTE_VALUE, (whole, bare?: string) => (bare ? `='${bare}'` : whole)),
  );

  let title: string | undefined;
  let config: Record<string, unknown> = {};
  let lineOffset = 0;
  text = replaceMapped(text, FRONT_MATTER, map, ([whole, indent = '', body = '']) => {
    const matter = readFrontMatter(body, indent);
    title = scalarText(matter.title);
    const displayMode = scalarText(matter.displayMode);
    config = merged(merged(config, matter.config), displayMode && { gantt: { displayMode } });
    lineOffset = whole.split('\n').length - 1;
    return '';
  });

  const withComments = replaceMapped(text, DIRECTIVE, map, ([, body]) => {
    // A directive only adjusts the look, so one that can't be read is left out.
    const directive = readYaml(`{${body?.replace(/^\s*(\w+):/, '$1: ')}}`);
    if (directive.ok && isPlainRecord(directive.value))
      config = merged(config, directive.value.init ?? directive.value.initialize);
    return '';
  });
  return { text: replaceMapped(withComments, COMMENT, map), withComments, title, config, lineOffset };
}

function readFrontMatter(body: string, indent: string): Record<string, unknown> {
  const matter = readYaml(body.replace(new RegExp(`^${indent}`, 'gm'), ''));
  if (matter.ok) return isPlainRecord(matter.value) ? matter.value : {};
  throw new TrelkSyntaxError(`Front matter is not valid YAML. ${errorMessage(matter.error)}`, {
    type: 'other',
    line: 1,
    column: 0,
    snippet: '',
  });
}

const scalarText = (value: unknown) =>
  typeof value === 'string' || typeof value === 'number' || typeof value === 'boolean'
    ? String(value)
    : undefined;

function merged(base: Record<string, unknown>, change: unknown): Record<string, unknown> {
  if (!isPlainRecord(change)) return base;
  const changed = Object.entries(change).map(([key, value]) => {
    const old = Object.hasOwn(base, key) ? base[key] : undefined;
    return [key, isPlainRecord(old) && isPlainRecord(value) ? merged(old, value) : value];
  });
  return { ...base, ...Object.fromEntries(changed) };
}
