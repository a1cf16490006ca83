import type { RefObject } from 'react';
import { DragLayer } from './drag/DragLayer.tsx';
import type { SidebarContents } from './list/sidebarContents.ts';
import type { DeveloperActions } from './menus/RowMenuItems.tsx';
import { SidebarMenu } from './menus/SidebarMenu.tsx';
import { HoveredRowCard } from './hover-card/HoveredRowCard.tsx';

interface SidebarOverlaysProps {
  sidebar: RefObject<HTMLElement | null>;
  contents: SidebarContents;
  developer: DeveloperActions | undefined;
}

/** All that floats over the list. Its code is loaded when the pointer or the focus first comes to the sidebar. */
export const SidebarOverlays = ({ sidebar, contents, developer }: SidebarOverlaysProps) => (
  <>
    <SidebarMenu contents={contents} developer={developer} />
    <HoveredRowCard sidebar={sidebar} />
    <DragLayer sidebar={sidebar} />
  </>
);
