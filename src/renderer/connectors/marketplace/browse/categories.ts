import type { Texts } from '../../../../foundation/messages/texts.ts';
import { isKeyOf } from '../../../../foundation/validate/records.ts';
import type { IconName } from '../../../platform/ui-kit/icon/namedIcons.ts';
import type { CatalogEntry } from '../../catalog/catalogEntry.ts';
import { text } from './messages.ts';

export interface CatalogSection {
  key: string;
  title: string;
  /** Lower stands first. */
  rank: 0 | 1 | 2;
}

const FEATURED = 'FEATURED';
const TEAM_SECTION = 'private-marketplace';

/** The marketplace's own categories. Any other goes by the name that its plugins give. */
const categories = {
  FEATURED: { title: text.featured, icon: 'star' },
  MAIL_AND_CALENDAR: { title: text.mailAndCalendar, icon: 'envelope' },
  COMMUNICATION: { title: text.communication, icon: 'chat-bubble' },
  FILES_AND_NOTES: { title: text.filesAndNotes, icon: 'folder' },
  PRODUCTIVITY: { title: text.productivity, icon: 'list-checks' },
  FINANCE: { title: text.money, icon: 'receipt' },
  HOME: { title: text.home, icon: 'house' },
  TRAVEL: { title: text.travel, icon: 'map' },
  INFRASTRUCTURE: { title: text.developerTools, icon: 'code' },
  SECURITY: { title: text.security, icon: 'key' },
} as const;

const keyOfCategory = (category: string) => `category:${category.toLowerCase()}`;

const asTitle = (category: string) => {
  const words = category.replaceAll(/[-_\s]+/g, ' ').trim();
  return words.charAt(0).toUpperCase() + words.slice(1);
};

const keyOfSection = ({ fromPrivateMarketplace, category, categoryKey = '' }: CatalogEntry): string =>
  fromPrivateMarketplace
    ? TEAM_SECTION
    : keyOfCategory(isKeyOf(categories, categoryKey) ? categoryKey : category);

function catalogSectionOf(say: Texts['say'], entry: CatalogEntry): CatalogSection {
  const key = keyOfSection(entry);
  if (key === TEAM_SECTION) return { key, title: say(text.fromYourTeam), rank: 1 };
  if (key === keyOfCategory(FEATURED)) return { key, title: say(text.featured), rank: 0 };
  const { category, categoryKey = '' } = entry;
  const title = isKeyOf(categories, categoryKey) ? say(categories[categoryKey].title) : asTitle(category);
  return { key, title, rank: 2 };
}

const categoryOrder = new Map(
  Object.keys(categories).map((category, place) => [keyOfCategory(category), place]),
);
const iconsByKey = new Map<string, IconName>(
  Object.entries(categories).map(([category, { icon }]) => [keyOfCategory(category), icon]),
);

export const iconOfSection = (key: string): IconName =>
  key === TEAM_SECTION ? 'people' : (iconsByKey.get(key) ?? 'grid-plus');

export interface FilledSection extends CatalogSection {
  entries: readonly CatalogEntry[];
}

/** The sections of the catalogue, in their order. Within a section, the entries keep theirs. */
export function sectionsOf(say: Texts['say'], catalog: readonly CatalogEntry[]): FilledSection[] {
  const sections = new Map<string, CatalogSection & { entries: CatalogEntry[] }>();
  for (const entry of catalog) {
    const key = keyOfSection(entry);
    const known = sections.get(key);
    if (known) known.entries.push(entry);
    else sections.set(key, { ...catalogSectionOf(say, entry), entries: [entry] });
  }
  const placeOf = ({ key }: CatalogSection) => categoryOrder.get(key) ?? categoryOrder.size;
  return [...sections.values()].sort((one, other) => one.rank - other.rank || placeOf(one) - placeOf(other));
}
