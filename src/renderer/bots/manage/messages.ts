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
  knownToAll: '{name} has these skills, files and learned rules for everybody who uses it.',
  knownToYou: 'Only you use {name}. If you share it, its skills and files go along.',

  settings: 'Settings',
  collaboratorRoutines: 'Let collaborators create routines',
  notManageable: 'Only the owner and managers can change this',
  saveFailed: "Couldn't save. Try again.",

  skills: 'Skills',
  untitled: 'Untitled',
  ownSkill: 'Your skill',
  noSkills: 'No skills yet',
  files: 'Files',
  noFiles: 'No files yet',
  learnedRules: 'Learned rules',
  noLearnedRules: 'Nothing learned for the team yet',
  peopleMemories: 'Remembered about you',
  noPeopleMemories: 'Nothing remembered about you yet',
  memoriesFailed: 'Couldn’t load the memories',
  profileFailed: 'Couldn’t load what this Bot knows',
});
