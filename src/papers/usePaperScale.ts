import { useEffect, useLayoutEffect, useRef, useState } from 'react';

type Fit = {
  paperWidth: number;
  fitWidth: boolean;
  fitModal: boolean;
  /** How far the user has zoomed in or out; null for a paper without zoom. */
  zoom: number | null;
};

const dialogParts = ['.modal-dialog__header', '.modal-dialog__footer'];

function spacing(element: Element | null | undefined) {
  if (!element) return { across: 0, down: 0 };
  const style = getComputedStyle(element);
  return {
    across: Number.parseFloat(style.paddingLeft) + Number.parseFloat(style.paddingRight),
    down: Number.parseFloat(style.paddingTop) + Number.parseFloat(style.paddingBottom),
  };
}

function partsOfDialog(frame: HTMLElement): HTMLElement[] {
  const dialog = frame.closest('.modal-dialog');
  return dialogParts.flatMap((part) => [
    ...(dialog?.querySelectorAll<HTMLElement>(`:scope > ${part}`) ?? []),
  ]);
}

/** What else the dialog's body shows, with the gaps between. */
function heightBeside(frame: HTMLElement, body: Element | null): number {
  const others = [...(body?.children ?? [])].filter((part) => !part.contains(frame));
  const gap = body ? Number.parseFloat(getComputedStyle(body).rowGap) || 0 : 0;
  return others.reduce((height, part) => height + part.getBoundingClientRect().height + gap, 0);
}

/** The height that the dialog leaves for the paper. */
function heightInDialog(frame: HTMLElement): number {
  const body = frame.closest('.modal-dialog__body');
  const taken = partsOfDialog(frame).reduce((height, part) => height + part.offsetHeight, 0);
  const around = spacing(frame).down + spacing(body).down + heightBeside(frame, body);
  return window.innerHeight - 48 - around - taken;
}

function scaleOf(frame: HTMLElement, contentHeight: number, { paperWidth, fitWidth, fitModal, zoom }: Fit) {
  const ratio = Math.max(1, frame.clientWidth - spacing(frame).across) / paperWidth;
  const byWidth = fitWidth ? ratio : Math.min(1, ratio);
  if (zoom !== null) return Math.min(2.5, Math.max(0.25, byWidth * zoom));
  if (!fitModal) return byWidth;
  return Math.max(0.05, Math.min(ratio, heightInDialog(frame) / Math.max(1, contentHeight)));
}

/** Keeps a paper of fixed width fitted to its frame, whatever changes size. */
export function usePaperScale({ paperWidth, fitWidth, fitModal, zoom }: Fit) {
  const frame = useRef<HTMLDivElement>(null);
  const paper = useRef<HTMLDivElement>(null);
  const measureAgain = useRef<(() => void) | null>(null);
  const [size, setSize] = useState({ scale: 1, height: 0 });
  const [fullScreen, setFullScreen] = useState(false);

  useLayoutEffect(() => {
    const around = frame.current;
    const content = paper.current;
    if (!around || !content) return;
    const measure = () => {
      const contentHeight = content.scrollHeight;
      const scale = scaleOf(around, contentHeight, { paperWidth, fitWidth, fitModal, zoom });
      const height = Math.ceil(contentHeight * scale);
      // Smaller differences come from the measuring itself and would never end.
      setSize((old) =>
        Math.abs(old.scale - scale) < 0.001 && old.height === height ? old : { scale, height },
      );
    };
    measure();
    measureAgain.current = measure;
    window.addEventListener('resize', measure);
    const observer = new ResizeObserver(measure);
    for (const element of [around, content, ...(fitModal ? partsOfDialog(around) : [])]) {
      observer.observe(element);
    }
    return () => {
      window.removeEventListener('resize', measure);
      observer.disconnect();
    };
  }, [paperWidth, fitWidth, fitModal, zoom]);

  // A line beside the paper may have come or gone.
  useLayoutEffect(() => {
    if (fitModal) measureAgain.current?.();
  });

  useEffect(() => {
    const follow = () => setFullScreen(document.fullscreenElement === frame.current);
    document.addEventListener('fullscreenchange', follow);
    return () => document.removeEventListener('fullscreenchange', follow);
  }, []);

  async function toggleFullScreen() {
    try {
      await (fullScreen ? document.exitFullscreen() : frame.current?.requestFullscreen());
    } catch {
      // Some phones know no full screen: the preview stays as it is.
    }
  }

  return { frame, paper, ...size, fullScreen, toggleFullScreen };
}
