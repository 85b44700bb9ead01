/*
 * Frames the chart with a toolbar, the path walked so far and a footer. The walk and the zoom
 * belong to the parent, so each action sends a new value up and comes back as props. Scrolling and
 * full screen are left to two hooks, which act on the viewport.
 */
import { ArrowLeft, ChevronRight } from 'lucide-react';
import { Button } from '@/app/ui/Button';
import { catalogueModuleCount } from '../catalogue/moduleCatalogue';
import { FlowChart } from './FlowChart';
import { FlowToolbar } from './FlowToolbar';
import { useDragToScroll } from './useDragToScroll';
import { useFlowView } from './useFlowView';
import { choose, pathOf, removeLast, type Walk } from './walk';
import './FlowExplorer.css';

type Props = {
  walk: Walk;
  /**
   * In percent: the canvas receives it divided by 100, so 80 becomes a scale of 0.8.
   */
  zoom: number;
  onWalk: (walk: Walk) => void;
  onZoom: (percent: number) => void;
};

/** The chart through which a reader walks as any role. */
export function FlowExplorer({ walk, zoom, onWalk, onZoom }: Props) {
  const { viewport, showNewest, showStart, toggleFullScreen } = useFlowView(zoom);
  const drag = useDragToScroll();
  // Used for a choice and for taking one back, so that the view follows the end of the chart. A
  // jump from the toolbar and a reset do not pass through here; the reset shows the start instead.
  const follow = (next: Walk) => {
    onWalk(next);
    showNewest();
  };

  return (
    <section className="flow-explorer" aria-label="Interactive RBAC Tavrel flowchart">
      <FlowToolbar
        walk={walk}
        zoom={zoom}
        onZoom={onZoom}
        onFullScreen={toggleFullScreen}
        onJump={(area, module) => onWalk({ ...choose(walk, 'area', area), module })}
      />
      <nav className="flow-path" aria-label="Flowchart path">
        <ol>
          {pathOf(walk).map((name, index) => (
            <li key={name}>
              {index > 0 && <ChevronRight size={14} aria-hidden />}
              {name}
            </li>
          ))}
        </ol>
      </nav>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll it */}
      <section className="flow-viewport" aria-label="Flowchart" ref={viewport} tabIndex={0} {...drag}>
        <div className="flow-canvas" style={{ '--zoom': zoom / 100 }}>
          <FlowChart
            walk={walk}
            onChoose={(name, value) => follow(choose(walk, name, value))}
            onReset={() => {
              onWalk({});
              showStart();
            }}
          />
        </div>
      </section>
      <footer className="flow-footer" data-print="hide">
        {Object.keys(walk).length > 0 && (
          <Button icon={ArrowLeft} onClick={() => follow(removeLast(walk))}>
            Remove last branch
          </Button>
        )}
        <p>{catalogueModuleCount} total menu modules · filtered by authenticated RBAC role</p>
      </footer>
    </section>
  );
}
