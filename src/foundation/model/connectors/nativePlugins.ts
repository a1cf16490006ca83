/** Plugins that come with the app, each with the name that its service goes by elsewhere. */
export const NATIVE_PLUGINS = { onepassword: '1password', email: 'email' } as const;

export type NativePluginId = keyof typeof NATIVE_PLUGINS;

export const NATIVE_PLUGIN_IDS = Object.keys(NATIVE_PLUGINS) as NativePluginId[];

/** Its id as a plugin of the marketplace. */
export const nativePluginIdOf = (id: NativePluginId) => `native:${id}` as const;

/** The plugin that goes by exactly this name or id. */
export const nativePluginNamed = (name: string): NativePluginId | undefined =>
  NATIVE_PLUGIN_IDS.find((id) =>
    [id, NATIVE_PLUGINS[id], nativePluginIdOf(id)].some((one) => one === name.trim().toLowerCase()),
  );
