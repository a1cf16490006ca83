import { indexText, rangeOf } from './textIndex.ts';
import { hear, tell } from './talk.ts';

// The base styles of a canvas use these names for the highlights.
const [ALL, CURRENT] = ['tamb-found', 'tamb-found-current'];

let query = '';
let current = 0;
let isPending = false;
const changes = new MutationObserver(() => {
  if (isPending) return;
  isPending = true;
  requestAnimationFrame(() => {
    isPending = false;
    if (query !== '') search();
  });
});

function matchesOf(): Range[] {
  const needle = query.toLowerCase();
  if (needle === '') return [];
  const index = indexText();
  const found: Range[] = [];
  for (let at = index.text.indexOf(needle); at >= 0; at = index.text.indexOf(needle, at + needle.length)) {
    const range = rangeOf(index, at, needle.length);
    if (range) found.push(range);
  }
  return found;
}

function paint(matches: readonly Range[]): void {
  for (const name of [ALL, CURRENT]) CSS.highlights.delete(name);
  const shown = matches[current];
  if (!shown) return;
  CSS.highlights.set(ALL, new Highlight(...matches));
  CSS.highlights.set(CURRENT, Object.assign(new Highlight(shown), { priority: 1 }));
}

function reveal(match: Range): void {
  match.startContainer.parentElement?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  const inset = Number.parseFloat(getComputedStyle(document.documentElement).paddingTop) || 0;
  const { top, bottom, height } = match.getBoundingClientRect();
  if (top >= inset && bottom <= innerHeight) return;
  scrollBy(0, top - inset - (innerHeight - inset - height) / 2);
}

function search(reveals = false): void {
  const matches = matchesOf();
  const total = matches.length;
  current = total === 0 ? 0 : ((current % total) + total) % total;
  paint(matches);
  const shown = matches[current];
  if (reveals && shown) reveal(shown);
  tell('find-results', { query, total, current });
}

/** Searches on behalf of the page, which has the search field, and tells it when the user wants to search. */
export function serveFind(): void {
  hear('find', (message) => {
    query = typeof message.query === 'string' ? message.query : '';
    current = Number.isFinite(message.current) ? Math.trunc(message.current as number) : 0;
    if (query === '') changes.disconnect();
    else changes.observe(document.body, { subtree: true, childList: true, characterData: true });
    search(true);
  });
  addEventListener('keydown', (event) => {
    if (event.code !== 'KeyF' || event.altKey || event.shiftKey || event.ctrlKey === event.metaKey) return;
    event.preventDefault();
    tell('find-request');
  });
}
