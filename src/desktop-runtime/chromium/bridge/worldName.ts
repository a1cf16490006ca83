/** The script world that the bridge has to itself in each page. */
export const BRIDGE_WORLD = 'tamb-bridge';
/** The function by which that world calls the host. No other world has it. */
export const HOST_BINDING = 'tambHost';
