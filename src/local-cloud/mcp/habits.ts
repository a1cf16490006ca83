/** What can go wrong with connectors. */
export interface McpHabits {
  /** The box never answers when asked what its servers offer. */
  boxNeverLists?: boolean;
  /** How many plugins the marketplace has beyond those that can be used. */
  furtherPlugins?: number;
  /** What comes of a consent page; granted when left out. */
  consent?: 'refused' | 'unanswered';
  /** Browsers come back by way of the backend, as from providers that know no address of this computer. */
  relaysSignIns?: boolean;
}
