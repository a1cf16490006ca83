const levels = ['primary', 'secondary', 'tertiary', 'quaternary'] as const;

export type KitColor =
  | (typeof levels)[number]
  | 'git-added'
  | 'git-modified'
  | 'git-removed'
  | 'git-untracked'
  | 'cyan'
  | 'blue'
  | 'red'
  | 'green'
  | 'yellow'
  | 'magenta'
  | 'orange'
  | 'purple'
  | 'success'
  | 'danger'
  | 'accent'
  | 'brand';

/** Text and icons of one colour have tokens of their own, since lines look lighter than letters. */
export function colorVar(kind: 'text' | 'icon', color: KitColor): string {
  if (color === 'brand') return 'var(--mivren-brand)';
  const isLevel = (levels as readonly string[]).includes(color);
  return `var(--mivren-${kind}-${color}${isLevel ? '' : '-primary'})`;
}
