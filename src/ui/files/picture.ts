import { logger } from '../../core/logging/logger';
import { PhoneBridge } from '../../core/device/phone-bridge';
import { OverlayService } from '../overlay/overlay.service';

/** The longer side of what goes to the server, in pixels. */
const LONGEST_SIDE = 2048;

export interface PictureResult {
  /** A data address of a JPEG image; nothing when the user thought better of it. */
  imageUrl?: string;
}

/** The size at which a picture is sent. */
export function boundedSize(width: number, height: number) {
  const scale = Math.min(1, LONGEST_SIDE / Math.max(width, height));
  return { width: Math.floor(width * scale), height: Math.floor(height * scale) };
}

/** Writes a picture anew, also one that is small enough: it may come in a form that not every browser can show. */
export async function boundPicture(dataUrl: string) {
  const image = new Image();
  image.src = dataUrl;
  await image.decode();
  const canvas = document.createElement('canvas');
  Object.assign(canvas, boundedSize(image.naturalWidth, image.naturalHeight));
  canvas.getContext('2d')!.drawImage(image, 0, 0, canvas.width, canvas.height);
  return canvas.toDataURL('image/jpeg');
}

/**
 * Takes a picture with the camera, or one that the device has, and lets the user cut it if that is asked for. Answers
 * with nothing when the user took none; a failure goes into the log.
 */
export async function takePicture(
  source: 'CAMERA' | 'PHOTOS',
  crop: boolean,
  { phone, overlay }: { phone: PhoneBridge; overlay: OverlayService },
): Promise<PictureResult | undefined> {
  try {
    const { Camera, CameraResultType, CameraSource } = await phone.camera();
    const how = source === 'CAMERA' ? CameraSource.Camera : CameraSource.Photos;
    const photo = await Camera.getPhoto({
      quality: 80,
      resultType: CameraResultType.DataUrl,
      source: how,
      webUseInput: true,
    });
    if (!photo?.dataUrl) return undefined;
    const dataUrl = await boundPicture(photo.dataUrl);
    const load = () => import('./image-cropper').then(({ VrmImageCropperComponent }) => VrmImageCropperComponent);
    return { imageUrl: crop ? await overlay.showModal<string>(load, { dataUrl }) : dataUrl };
  } catch (error) {
    const isChoice = (error as Error | undefined)?.message === 'User cancelled photos app';
    if (!isChoice) logger.error('Error getting picture', { error });
    return undefined;
  }
}
