import type { BuildVariant } from '../../foundation/model/addresses/clientEnvironment.ts';

/** The name under which crash reports file this version of the app. */
export const releaseOf = (appVersion: string): string => `tamb@${appVersion}`;

export const crashEnvironmentOf = (variant: BuildVariant): string => variant || 'production';
