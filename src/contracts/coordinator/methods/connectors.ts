import { forPerson, inBackground } from '../methodDeclaration.ts';

export const connectorMethods = {
  installMcpEntry: forPerson().anyRecord,
  updateMcpPluginInstall: forPerson().anyRecord,
  removeMcpServer: forPerson().anyRecord,
  uninstallMcpPlugin: forPerson().anyRecord,
  authenticateMcpServer: forPerson({ agentField: 'requestingAgentId' }).anyRecord,
  renameMcpAccount: forPerson().anyRecord,
  removeMcpAccount: forPerson().anyRecord,
  setMcpCustomInstructions: forPerson().anyRecord,
  toggleMcpToolDisabled: forPerson().anyRecord,
  readMcpAppResource: forPerson().anyRecord,
  callMcpAppTool: forPerson().anyRecord,
  completeMcpOAuth: forPerson({ servedBy: 'box' }).anyRecord,
  getMcpState: inBackground().noArgs,
  getMcpCatalog: inBackground().noArgs,
  getEffectiveMcpPlugins: inBackground().anyRecord,
  getMcpPluginLogo: inBackground().anyRecord,
  listMcpServerTools: inBackground().anyRecord,
  refreshMcp: inBackground().noArgs,
  listBoxMcpServers: inBackground().anyRecord,
};
