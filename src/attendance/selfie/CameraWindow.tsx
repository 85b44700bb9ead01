/*
 * Shows a live camera stream and turns one frame of it into a square JPEG. The effect ties the
 * stream to the video element and stops the camera when the window goes. A press on the button
 * runs the capture, which hands the image to the parent or shows a problem in the dialog.
 */
import { Camera } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { Button } from '@/app/ui/Button';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { stopCameraTracks } from '../frontCamera';
import './Selfie.css';

/**
 * Width and height of the finished picture in pixels, whatever the camera delivers.
 */
const side = 1024;

/** The middle of the picture as in a mirror, which is how people know themselves. */
async function captureSquare(video: HTMLVideoElement): Promise<Blob | null> {
  const { videoWidth: width, videoHeight: height } = video;
  const length = Math.min(width, height);
  const canvas = document.createElement('canvas');
  canvas.width = side;
  canvas.height = side;
  const surface = canvas.getContext('2d', { alpha: false });
  if (!surface) return null;
  // The flip in the next step sends x to -x, which alone would draw left of the canvas. Moving the
  // origin to the right edge first makes it 1024 - x, so the picture stays in sight.
  surface.translate(side, 0);
  surface.scale(-1, 1);
  // Cuts the largest centred square and scales it: a frame of 1280 × 720 gives a length of 720,
  // taken from x 280 and y 0.
  surface.drawImage(video, (width - length) / 2, (height - length) / 2, length, length, 0, 0, side, side);
  // toBlob gives null when the picture can't be encoded; the caller treats that like a missing
  // canvas context.
  return new Promise((done) => canvas.toBlob(done, 'image/jpeg', 0.92));
}

type Props = { stream: MediaStream; onCapture: (image: Blob) => void; onClose: () => void };

export function CameraWindow({ stream, onCapture, onClose }: Props) {
  const video = useRef<HTMLVideoElement>(null);
  const [problem, setProblem] = useState('');

  useEffect(() => {
    if (video.current) {
      video.current.srcObject = stream;
      // A refused start is no failure: the picture comes with the first touch.
      video.current.play().catch(() => undefined);
    }
    // This window ends the stream it was given, so a stream can't be shown again after closing.
    return () => stopCameraTracks(stream);
  }, [stream]);

  async function capture() {
    // The width is 0 until the video knows its dimensions; a capture before that would have
    // nothing to draw.
    if (!video.current?.videoWidth) {
      setProblem('Wait for the live camera preview, then try again.');
      return;
    }
    const image = await captureSquare(video.current);
    if (image) onCapture(image);
    else setProblem('The live selfie could not be captured. Try again.');
  }

  return (
    <ModalDialog
      open
      size="lg"
      eyebrow="Live camera only"
      title="Take your current profile selfie"
      onClose={onClose}
      footer={
        <>
          <Button onClick={onClose}>Cancel</Button>
          <Button variant="primary" icon={Camera} onClick={capture}>
            Capture current selfie
          </Button>
        </>
      }
    >
      <div className="selfie-frame selfie-frame--live">
        <video ref={video} muted playsInline aria-label="Live profile selfie camera preview" />
      </div>
      <p>
        <strong>Center one uncovered, front-facing face</strong>
      </p>
      <p>
        Do not use a saved photo, screenshot, filter, or group picture. This live capture can be saved without
        location permission.
      </p>
      {problem && <Notice tone="warning">{problem}</Notice>}
    </ModalDialog>
  );
}
