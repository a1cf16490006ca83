import type { ClientModule } from './clientModule.ts';
import type { RootPorts } from './rootPorts.ts';

/** No module has this member, so the type check fails and names the duplicate. */
type OnlyNewNames<New, Known> = [New & Known] extends [never] ? unknown : { standsTwice: New & Known };

/** The modules built so far. `Known` is what the next one may take: the root's services, and their members and ports. */
export interface ModuleChain<Known, Members> {
  readonly modules: readonly ClientModule<object>[];
  readonly members: Members;
  /** A name that an earlier module has already taken fails the type check, since one would silently hide the other. */
  add<NewMembers extends object, Ports extends object>(
    create: (
      known: Known,
    ) => ClientModule<NewMembers, Ports> &
      OnlyNewNames<keyof NewMembers | Exclude<keyof Ports, keyof RootPorts>, keyof Known>,
  ): ModuleChain<Known & NewMembers & Omit<Ports, keyof RootPorts>, Members & NewMembers>;
}

export const startModuleChain = <Deps extends object>(deps: Deps) => chainOf(deps, {}, []);

function chainOf<Known, Members>(
  known: Known,
  members: Members,
  modules: readonly ClientModule<object>[],
): ModuleChain<Known, Members> {
  return {
    modules,
    members,
    add(create) {
      const module = create(known);
      return chainOf({ ...known, ...module.members, ...module.ports }, { ...members, ...module.members }, [
        ...modules,
        module,
      ]);
    },
  };
}
