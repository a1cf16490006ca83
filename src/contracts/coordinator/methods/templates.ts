import { forPerson, inBackground } from '../methodDeclaration.ts';

export const templateMethods = {
  publishBotTemplate: forPerson().anyRecord,
  getBotTemplateVersion: forPerson().anyRecord,
  getBotTemplateForSourceAgent: forPerson().anyRecord,
  deleteBotTemplate: forPerson().anyRecord,
  setBotTemplateVisibility: forPerson().anyRecord,
  listBotTemplates: inBackground().anyRecord,
  getBotTemplateExportPolicy: inBackground().anyRecord,
};
