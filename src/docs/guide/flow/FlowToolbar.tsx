/*
 * Draws the controls for a flowchart: zoom buttons, a slider, full screen, and a list for going
 * straight to a module. It holds no state of its own; the zoom and the walk come in as props, and
 * each control only reports a wanted change through a callback. The places in the walk are looked
 * up with placesOf, so the list offers the areas found for the chosen role, and stays disabled
 * until there is one.
 */
import { Maximize, RefreshCw, ZoomIn, ZoomOut } from 'lucide-react';
import { IconButton } from '@/app/ui/IconButton';
import { Select } from '@/app/ui/Select';
import { placesOf, type Walk } from './walk';
import { clampFlowZoom, flowZoomMax, flowZoomMin, flowZoomStep } from './zoom';
import './FlowToolbar.css';

type Props = {
  walk: Walk;
  zoom: number;
  onZoom: (percent: number) => void;
  onFullScreen: () => void;
  /** Both are empty when the reader leaves the module. */
  onJump: (area?: string, module?: string) => void;
};

export function FlowToolbar({ walk, zoom, onZoom, onFullScreen, onJump }: Props) {
  const { role, areas, area, module } = placesOf(walk);
  // The buttons add or take 20 while the slider moves by 10, so a step can overshoot: 190 + 20
  // gives 210, which is held at 200.
  const zoomTo = (percent: number) => onZoom(clampFlowZoom(percent));
  return (
    <div className="flow-toolbar" data-print="hide">
      <IconButton
        icon={ZoomOut}
        label="Zoom out"
        disabled={zoom <= flowZoomMin}
        onClick={() => zoomTo(zoom - flowZoomStep)}
      />
      <label className="flow-toolbar__zoom">
        <input
          type="range"
          aria-label="Zoom"
          min={flowZoomMin}
          max={flowZoomMax}
          step={10}
          value={zoom}
          onChange={({ target }) => zoomTo(target.valueAsNumber)}
        />
        {zoom}%
      </label>
      <IconButton
        icon={ZoomIn}
        label="Zoom in"
        disabled={zoom >= flowZoomMax}
        onClick={() => zoomTo(zoom + flowZoomStep)}
      />
      <IconButton icon={RefreshCw} label="Reset zoom" disabled={zoom === 100} onClick={() => onZoom(100)} />
      <IconButton
        icon={Maximize}
        title="Full screen"
        label="Open flowchart full screen"
        onClick={onFullScreen}
      />
      <Select
        className="flow-toolbar__jump"
        aria-label="Jump to a module allowed for the selected role"
        disabled={!role}
        value={area && module ? `${area.id}:${module.id}` : ''}
        onChange={({ target }) => {
          // The value is area:module. The empty first option splits into one empty string, so both
          // arguments become undefined, which onJump takes as leaving the module.
          const [areaId, moduleId] = target.value.split(':');
          onJump(areaId || undefined, moduleId);
        }}
      >
        <option value="">{role ? `Jump within ${role.title}` : 'Select an RBAC role first'}</option>
        {areas.map(({ id, title, modules }) => (
          <optgroup key={id} label={title}>
            {modules.map((each) => (
              <option key={each.id} value={`${id}:${each.id}`}>
                {each.title}
              </option>
            ))}
          </optgroup>
        ))}
      </Select>
    </div>
  );
}
