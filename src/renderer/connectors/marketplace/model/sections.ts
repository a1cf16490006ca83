import type { Texts } from '../../../../foundation/messages/texts.ts';
import { isKeyOf } from '../../../../foundation/validate/records.ts';
import type { IconName } from '../../../platform/ui-kit/icon/namedIcons.ts';
import type { CatalogEntry } from '../../catalog/catalogEntry.ts';
import { text } from '../messages.ts';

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

export function catalogSectionOf(say: Texts['say'], entry: CatalogEntry): CatalogSection {
  if (entry.fromPrivateMarketplace) return { key: TEAM_SECTION, title: say(text.fromYourTeam), rank: 1 };
  const { category, categoryKey = '' } = entry;
  if (isKeyOf(categories, categoryKey))
    return {
      key: keyOfCategory(categoryKey),
      title: say(categories[categoryKey].title),
      rank: categoryKey === FEATURED ? 0 : 2,
    };
  return category.toUpperCase() === FEATURED
    ? { key: keyOfCategory(category), title: say(text.featured), rank: 0 }
    : { key: keyOfCategory(category), title: asTitle(category), rank: 2 };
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

/** The catalogue by its sections, in their order. Within one, the entries keep theirs. */
export function sectionsOf(say: Texts['say'], catalog: readonly CatalogEntry[]): FilledSection[] {
  const sections = new Map<string, CatalogSection & { entries: CatalogEntry[] }>();
  for (const entry of catalog) {
    const section = catalogSectionOf(say, entry);
    const known = sections.get(section.key);
    if (known) known.entries.push(entry);
    else sections.set(section.key, { ...section, entries: [entry] });
  }
  const placeOf = ({ key }: CatalogSection) => categoryOrder.get(key) ?? categoryOrder.size;
  return [...sections.values()].sort((one, other) => one.rank - other.rank || placeOf(one) - placeOf(other));
}
