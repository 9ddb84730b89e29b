import { logger } from '../../core/logging/logger';
import { PhoneBridge } from '../../core/device/phone-bridge';
import { OverlayService } from '../overlay/overlay.service';

/** Longer side of an uploaded picture, in pixels. */
const LONGEST_SIDE = 2048;

export interface PictureResult {
  /** The picture as a JPEG data URL. `undefined` if the user canceled. */
  imageUrl?: string;
}

/** The size at which a picture is uploaded. */
export function boundedSize(width: number, height: number) {
  const scale = Math.min(1, LONGEST_SIDE / Math.max(width, height));
  return { width: Math.floor(width * scale), height: Math.floor(height * scale) };
}

/** Converts a picture to JPEG, even if it is small enough: not every browser can show every format. */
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
 * Takes a picture with the camera or from the device, and optionally lets the user crop it. Resolves to `undefined` if
 * the user canceled. Failures are logged.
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
