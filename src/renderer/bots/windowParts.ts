import { useClient } from '../client/useClient.tsx';
import { useStore } from '../platform/stores/useStoreSelector.ts';
import { type WindowPart, windowPart } from '../platform/windowPart.ts';

export const windowParts: readonly WindowPart[] = [
  // Where `openReference` shows a skill.
  windowPart({
    useShown() {
      const opened = useStore(useClient().workflows.opened);
      return opened && { key: opened.skillId, ...opened };
    },
    load: async () => (await import('./manage/skills/OpenedSkillSheet.tsx')).OpenedSkillSheet,
  }),
  windowPart({
    useShown: () => useStore(useClient().teamInvite.dialog) !== null && {},
    load: async () => (await import('./team-invite/TeamInviteDialog.tsx')).TeamInviteDialog,
  }),
  windowPart({
    useShown() {
      const invite = useStore(useClient().agentInvite.shown);
      return invite && { invite };
    },
    load: async () => (await import('./received-invite/AgentInviteDialog.tsx')).AgentInviteDialog,
  }),
];
