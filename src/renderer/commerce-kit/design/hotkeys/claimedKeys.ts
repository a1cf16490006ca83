import { isCharacter } from './keys.ts';

const vertical = ['ArrowUp', 'ArrowDown'];
const horizontal = ['ArrowLeft', 'ArrowRight'];
const arrows = [...vertical, ...horizontal];
const ends = ['Home', 'End'];
const pages = ['PageUp', 'PageDown'];
const activation = ['Enter', 'Space'];
/** Lists go to the entry that begins with what is typed. */
const anyCharacter = 'any character';

type Claim = readonly string[] | ((element: Element) => readonly string[]);

const along = (axis: 'vertical' | 'horizontal') => (element: Element) => {
  const orientation = element.getAttribute('aria-orientation') ?? axis;
  return orientation === 'vertical' ? vertical : horizontal;
};

const claimsOfRole: Readonly<Record<string, Claim>> = {
  ...Object.fromEntries(
    ['button', 'tab', 'option', 'treeitem', 'menuitem', 'menuitemcheckbox', 'menuitemradio'].map((role) => [
      role,
      activation,
    ]),
  ),
  link: ['Enter'],
  ...Object.fromEntries(['checkbox', 'switch', 'radio'].map((role) => [role, ['Space']])),
  ...Object.fromEntries(
    ['menu', 'menubar', 'tree'].map((role) => [role, [...arrows, ...ends, ...activation, anyCharacter]]),
  ),
  listbox: (element) => [...along('vertical')(element), ...ends, ...activation, anyCharacter],
  combobox: [...vertical, ...ends, ...activation, anyCharacter],
  tablist: (element) => [...along('horizontal')(element), ...ends, ...activation],
  toolbar: (element) => [...along('horizontal')(element), ...ends],
  grid: [...arrows, ...ends, ...pages, ...activation],
  treegrid: [...arrows, ...ends, ...pages, ...activation],
  radiogroup: [...arrows, 'Space'],
  slider: [...arrows, ...ends, ...pages],
  spinbutton: [...vertical, ...ends, ...pages],
};

/** The keys that a focused element has a use for itself. */
function claimedKeysOf(element: Element): ReadonlySet<string> {
  const role = element.getAttribute('role')?.trim().split(/\s+/)[0]?.toLowerCase() ?? '';
  const claim = Object.hasOwn(claimsOfRole, role) ? claimsOfRole[role]! : claimOfKind(element);
  return new Set(typeof claim === 'function' ? claim(element) : claim);
}

function claimOfKind(element: Element): readonly string[] {
  if (element.matches('button, summary, input:is([type="button"], [type="submit"], [type="reset"])'))
    return activation;
  return element.matches('a[href], area[href]') ? ['Enter'] : [];
}

export function claimsKey(element: Element, key: string): boolean {
  const claimed = claimedKeysOf(element);
  return claimed.has(key) || (isCharacter(key) && claimed.has(anyCharacter));
}
