import { useMemo } from 'react';
import { SidebarSectionsModel } from '../../../../foundation/model/bots/sidebarSections.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';

/** The user's sections, folded as they are on this computer. `sections` is null until there is a list. */
export function useSidebarSections() {
  const { sidebarSections, uiState } = useClient();
  const list = useStore(sidebarSections.sections);
  const collapsedIds = useStore(uiState.collapsedSectionIds);
  const saveFailure = useStore(sidebarSections.saveFailure);
  const sections = useMemo(
    () => list && SidebarSectionsModel.withFolds(list, collapsedIds),
    [list, collapsedIds],
  );
  return useMemo(
    () => ({
      sections,
      edit: sidebarSections.commands,
      saveFailure,
      retry: sidebarSections.retry,
      setCollapsed: uiState.setSectionCollapsed,
    }),
    [sections, saveFailure, sidebarSections, uiState],
  );
}
