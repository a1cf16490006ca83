import { SkillsAndTemplatesMethods } from '../../../proto/duzaziru/v1/skills_and_templates_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import type { BackendAccess } from '../../accounts/backend/backendAccess.ts';
import { botClient } from '../clients/botClient.ts';

const TemplateService = serviceOf('duzaziru.v1.OrvoBotService', SkillsAndTemplatesMethods);

export const templateService = (access: BackendAccess) => botClient(TemplateService, { access });
