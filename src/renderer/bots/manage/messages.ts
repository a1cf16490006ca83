import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  manageBot: 'Manage Bot',
  manageNamed: 'Manage {name}',
  manageDetail: 'Usage, skills, files and what it learns',
  profile: 'What it knows',
  profileDetail: 'Skills, files, memories and routines',
  teamRoutines: 'Routines of this team Bot',
  backToChat: 'Back to chat',
  general: 'General',
  knowledge: 'Knowledge',
  knownToAll: '{name} has these skills, files and learned rules for everyone who uses it.',
  knownToYou: 'Only you use {name}. If you share it, its skills and files are shared too.',

  settings: 'Settings',
  collaboratorRoutines: 'Let collaborators create routines',
  collaboratorsCreate: 'Everyone who uses this Bot can make routines for it',
  managersCreate: 'Only the owner and managers make routines for this Bot',
  notManageable: 'Only the owner and managers can change this',
  saveFailed: "Couldn't save. Try again.",

  skills: 'Skills',
  untitled: 'Untitled',
  ownSkill: 'Your skill',
  noSkills: 'No skills yet',
  files: 'Files',
  noFiles: 'No files yet',
  profileFailed: 'Couldn’t load what this Bot knows',
});
