import { useClient } from '../client/useClient.tsx';
import { lazyModule } from '../platform/lazyModule.tsx';
import { useStore } from '../platform/stores/useStoreSelector.ts';

const Sheet = lazyModule(() => import('../bots/manage/skills/OpenedSkillSheet.tsx')).component(
  (module) => module.OpenedSkillSheet,
);

/** Where `openReference` shows a skill. */
export function OpenedSkill() {
  const opened = useStore(useClient().workflows.opened);
  return opened && <Sheet key={opened.skillId} {...opened} />;
}
