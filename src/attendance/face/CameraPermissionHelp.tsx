import { Button } from '@/app/ui/Button';
import { shellBridge } from '@/plugins/bridge';
import { cameraPermissionHelp, openAppPermissionSettings } from '../frontCamera';

/** Where the switch for the camera is; the Android app can open it. */
export function CameraPermissionHelp({ button }: { button: string }) {
  return (
    <>
      <small>{cameraPermissionHelp()}</small>
      {shellBridge() && (
        <Button size="sm" onClick={openAppPermissionSettings}>
          {button}
        </Button>
      )}
    </>
  );
}
