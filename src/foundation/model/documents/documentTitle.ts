import { closesFence, type Fence, fenceOpenedBy } from '../../plain-text/codeRanges.ts';
import { markdownToPlainText } from '../../plain-text/plainText.ts';

const MOST_CHARACTERS = 300;

interface TitlePlace {
  from: number;
  to: number;
  markdown: string;
}

// Each line end can be read in one way only, or a long text without a second row of hyphens would take forever.
const FRONT_MATTER = /^---(?:\r?\n|\r(?!\n))(?:[^\r\n]*(?:\r?\n|\r(?!\n)))*?---(?:[\r\n]+|$)/;

/** Where the text begins, after the lines of settings that some documents start with. */
export const textStartOf = (source: string): number => FRONT_MATTER.exec(source)?.[0].length ?? 0;

/** The first heading of the highest level, outside of code. */
function titlePlace(source: string): TitlePlace | null {
  let at = textStartOf(source);
  let fence: Fence | null = null;
  let previous: { from: number; text: string } | null = null;
  for (const [whole, line = ''] of source.slice(at).matchAll(/([^\r\n]*)(?:\r\n?|\n|$)/g)) {
    const opened: Fence | null = fence === null ? fenceOpenedBy(line) : null;
    if (fence !== null) {
      if (closesFence(line, fence)) fence = null;
    } else if (opened) fence = opened;
    else {
      const heading = /^ {0,3}#(?:[ \t]+(.*?))?(?:[ \t]+#+)?[ \t]*$/.exec(line);
      if (heading) return { from: at, to: at + line.length, markdown: heading[1] ?? '' };
      if (previous?.text.trim() && /^ {0,3}=+[ \t]*$/.test(line))
        return { from: previous.from, to: at + line.length, markdown: previous.text.trim() };
    }
    previous = fence === null ? { from: at, text: line } : null;
    at += whole.length;
  }
  return null;
}

/** Null when the text has no title of its own. */
export const titleOfDocument = (source: string): string | null =>
  markdownToPlainText(titlePlace(source)?.markdown ?? '', MOST_CHARACTERS).text.trim() || null;

export function retitleDocument(source: string, title: string): string {
  const heading = `# ${title
    .trim()
    .replaceAll(/\s+/g, ' ')
    .replaceAll(/[\\`*_[\]<]/g, '\\$&')}`;
  const place = titlePlace(source);
  if (place) return source.slice(0, place.from) + heading + source.slice(place.to);
  const start = textStartOf(source);
  const lineEnd = /\r\n?/.exec(source)?.[0] ?? '\n';
  return `${source.slice(0, start)}${heading}${lineEnd.repeat(2)}${source.slice(start)}`;
}
