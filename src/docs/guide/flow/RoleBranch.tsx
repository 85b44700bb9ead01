/*
 * Narrows the chart from a role to an area to a module, and then hands over to ModuleSteps. Each
 * level below the roles appears once the one before it is chosen, and the picked id goes to
 * onChoose under the name of its level. The ids in the walk are resolved by placesOf on every
 * render, so an id that is not found counts as not chosen and keeps the levels below it closed.
 */
import { Shield } from 'lucide-react';
import { documentedRoles } from '../catalogue/documentedRoles';
import { furtherNeed } from '../catalogue/furtherNeeds';
import { moduleCatalogue } from '../catalogue/moduleCatalogue';
import { countRoleModules, roleModeLabels, roleModuleMode } from '../catalogue/projection';
import type { BranchProps } from './branchProps';
import { FlowConnector } from './FlowConnector';
import { FlowLevel } from './FlowLevel';
import { FlowShape } from './FlowShape';
import { flowGroupIcons, flowRoleIcons, flowRouteIcon } from './flowIcons';
import { ModuleSteps } from './ModuleSteps';
import { shapeOfMode } from './shapeOfMode';
import { placesOf } from './walk';

/**
 * Built once when the module loads, since neither the roles nor the catalogue depend on the walk.
 */
const roles = documentedRoles.map((role) => ({
  value: role.id,
  icon: flowRoleIcons[role.id],
  eyebrow: `${countRoleModules(role, moduleCatalogue)} available modules`,
  title: role.title,
  detail: role.summary,
}));

/** What a role finds after signing in, down to the steps of one module. */
export function RoleBranch({ walk, onChoose }: BranchProps) {
  // The module is looked up inside the found area, so it is undefined as long as the area is. A
  // chosen module without a step passes -1 to ModuleSteps, which then only offers the first step.
  const { role, areas, area, module } = placesOf(walk);
  return (
    <>
      <FlowConnector />
      <FlowShape
        shape="decision"
        eyebrow="RBAC decision"
        title="Which authorized role or work mode is active?"
      />
      <FlowLevel
        as="cards"
        title="Choose a role to filter its available functions"
        label="RBAC roles"
        choices={roles}
        chosen={role?.id}
        onChoose={(id) => onChoose('role', id)}
      />
      <p className="flow-rights">
        <Shield size={18} aria-hidden />
        This is the documented role projection. The API still enforces assigned school, school year,
        relationship, designation, and capability scope for every request.
      </p>
      {role && (
        <FlowLevel
          as="cards"
          title={`${role.title} · ${countRoleModules(role, moduleCatalogue)} role-available modules`}
          label={`${role.title} operational areas`}
          choices={areas.map(({ id, modules, title, summary }) => ({
            value: id,
            icon: flowGroupIcons[id],
            eyebrow: `${modules.length} available modules`,
            title,
            detail: summary,
          }))}
          chosen={area?.id}
          onChoose={(id) => onChoose('area', id)}
        />
      )}
      {role && area && (
        <FlowLevel
          as="cards"
          title={`${area.title} · choose a permitted module`}
          label={`${area.title} modules`}
          choices={area.modules.map((each) => {
            // Worked out for the pair of role and module, and used for both the shape and the
            // label.
            const mode = roleModuleMode(role, each);
            // Asked for the role on show, while ModuleSteps asks for the administrator who reads.
            // Without an answer the summary stands alone; otherwise "Opens" and the need follow
            // it.
            const need = furtherNeed(role.id, each.route);
            return {
              value: each.id,
              shape: shapeOfMode[mode],
              icon: flowRouteIcon(each.route),
              eyebrow: roleModeLabels[mode],
              title: each.title,
              detail: need ? `${each.summary} Opens ${need}` : each.summary,
              meta: each.route,
            };
          })}
          chosen={module?.id}
          onChoose={(id) => onChoose('module', id)}
        />
      )}
      {role && module && (
        <ModuleSteps
          role={role}
          module={module}
          revealed={walk.step ?? -1}
          onReveal={(step) => onChoose('step', step)}
        />
      )}
    </>
  );
}
