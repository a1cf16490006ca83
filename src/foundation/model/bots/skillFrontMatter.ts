const BLOCK = /^\uFEFF?---[ \t]*\r?\n(?:([\s\S]*?)\r?\n)??---[ \t]*(?:\r?\n|$)/;

const NAME_KEY = 'name:';
const SOURCE_KEY = 'origin:';
const EXTENSION_KEY = 'extension:';
const FILE_NAME_KEY = 'filename:';

/** A line break in a value would begin another key. */
const oneLine = (value: string) => value.replace(/[\r\n\u0085\u2028\u2029]+/g, ' ').trim();

/** A value may go on in indented lines, which stay with their key. */
const NEXT_KEY = /\n(?=\S)/;

function split(content: string): { lines: string[]; body: string } {
  const block = BLOCK.exec(content);
  if (!block) return { lines: [], body: `\n${content.replace(/^[\r\n]+/, '')}` };
  const body = content.slice(block[0].length);
  return {
    lines: block[1]?.replaceAll('\r\n', '\n').split(NEXT_KEY) ?? [],
    body: body === '' || /^\r?\n/.test(body) ? body : `\n${body}`,
  };
}

const join = (lines: readonly string[], body: string) => `---\n${lines.join('\n')}\n---\n${body}`;

/** Notes that a skill was imported, and from which file. An earlier note is replaced. */
export function withSkillFrontMatter(content: string, { extension = '', fileName = '' } = {}): string {
  const { lines, body } = split(content);
  const kept = lines.filter(
    (line) => ![SOURCE_KEY, EXTENSION_KEY, FILE_NAME_KEY].some((key) => line.startsWith(key)),
  );
  const [ending, name] = [oneLine(extension), oneLine(fileName)];
  const added = [
    `${SOURCE_KEY} import`,
    ...(ending ? [`${EXTENSION_KEY} ${ending}`] : []),
    ...(name ? [`${FILE_NAME_KEY} '${name.replaceAll("'", "''")}'`] : []),
  ];
  return join([...kept, ...added], body);
}

export function setSkillFrontMatterName(name: string, content: string): string {
  const { lines, body } = split(content);
  const nameLine = `${NAME_KEY} ${oneLine(name)}`;
  const isName = (line: string) => line.startsWith(NAME_KEY);
  return join(
    lines.some(isName) ? lines.map((line) => (isName(line) ? nameLine : line)) : [nameLine, ...lines],
    body,
  );
}

/** Empty where the document doesn't say. */
export function skillFrontMatterValue(content: string, key: 'name' | 'description' | 'filename'): string {
  const line = split(content).lines.find((one) => one.startsWith(`${key}:`));
  const written = line?.slice(key.length + 1).trim() ?? '';
  // A leading `>` or `|` only says that the value is on the next lines.
  const value = written
    .replace(/^[>|][+-]?(?=\s|$)/, '')
    .replace(/\s+/g, ' ')
    .trim();
  const [, quote, quoted = value] = /^(['"])(.*)\1$/.exec(value) ?? [];
  return quote === "'" ? quoted.replaceAll("''", "'") : quoted;
}

/** The document as a person reads it. */
export const skillBodyOf = (content: string): string => split(content).body.replace(/^[\r\n]+/, '');

/** The same front matter over another body. */
export function withSkillBody(content: string, body: string): string {
  const { lines } = split(content);
  return lines.length === 0 ? body : join(lines, `\n${body}`);
}
