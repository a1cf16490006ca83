import type { ReactNode } from 'react';
import { ExpandableText } from '../../platform/app-kit/text/ExpandableText.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import './memoryGroups.css';
import type { MemoryGroup } from './memoryGroups.ts';

interface MemoryGroupsProps {
  label: string;
  groups: readonly MemoryGroup[];
  /** What can be done with one memory. */
  renderAction?(memory: MemoryGroup['entries'][number]): ReactNode;
}

/** Memories, each with its day, and whole on request. */
export const MemoryGroups = ({ label, groups, renderAction }: MemoryGroupsProps) => (
  <ul className="tamb-memory-groups" aria-label={label}>
    {groups.map((group) => (
      <li key={group.key}>
        <ul>
          {group.entries.map((entry) => (
            <li key={entry.key}>
              <div>
                <ExpandableText color="primary" dir="auto">
                  {entry.text}
                </ExpandableText>
                <KitText as="p" level="label" color="tertiary">
                  {entry.date}
                </KitText>
              </div>
              {renderAction?.(entry)}
            </li>
          ))}
        </ul>
      </li>
    ))}
  </ul>
);
