import { useState } from 'react';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { SettingLine } from '../../settings-rows/SettingLine.tsx';
import type { CatalogEntry } from '../catalog/catalogEntry.ts';
import { ListSection } from './frame.tsx';
import { text } from './messages.ts';

const SKILL_PREVIEW = 6;

/** What Bots learn from the plugin: a few skills at first, then all. */
export function PluginSkills({ skills }: Pick<CatalogEntry, 'skills'>) {
  const say = useTranslate();
  const [showsAll, setShowsAll] = useState(false);
  if (skills.length === 0) return null;
  return (
    <ListSection
      title={say(text.skills)}
      items={skills}
      isCollapsible={!showsAll}
      previewLimit={SKILL_PREVIEW}
      onViewAll={() => setShowsAll(true)}
      renderRow={({ name, description }) => (
        <li key={name}>
          <SettingLine label={<bdi>{name}</bdi>} description={description && <bdi>{description}</bdi>} />
        </li>
      )}
    />
  );
}
