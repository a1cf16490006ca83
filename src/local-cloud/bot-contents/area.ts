import type { CloudArea, CloudParts } from '../parts.ts';
import { catalogueMethods } from './catalogueMethods.ts';
import { fileMethods } from './fileMethods.ts';
import { inboxMethods } from './inboxMethods.ts';
import { managementMethods } from './managementMethods.ts';
import { pinMethods } from './pinMethods.ts';
import { pluginMethods } from './pluginMethods.ts';
import { reviewMethods } from './reviewMethods.ts';
import { routineMethods } from './routineMethods.ts';
import { secretMethods } from './secretMethods.ts';

/** What a Bot has and knows. */
export const botContentArea = (parts: CloudParts): CloudArea => ({
  methods: [
    secretMethods(parts),
    fileMethods(parts),
    inboxMethods(parts),
    reviewMethods(parts),
    managementMethods(parts),
    pinMethods,
    pluginMethods,
    ...routineMethods,
    ...catalogueMethods,
  ],
});
