import { PhoneBridge } from '../../core/device/phone-bridge';
import { blobToDataUrl } from '../../data/files/data-url';
import { OverlayService } from '../overlay/overlay.service';

/** Longer side of an uploaded picture, in pixels. */
const LONGEST_SIDE = 2048;

export interface PictureResult {
  /** The picture as a JPEG data URL. `undefined` if the user canceled. */
  imageUrl?: string;
}

/** The size at which a picture is uploaded. */
export function boundedSize(width: number, height: number, longest = LONGEST_SIDE) {
  const scale = Math.min(1, longest / Math.max(width, height));
  return { width: Math.floor(width * scale), height: Math.floor(height * scale) };
}

/** Converts a picture to JPEG, even if it is small enough: not every browser or printer can read every format. */
export async function boundPicture(url: string, longest?: number) {
  const image = new Image();
  image.src = url;
  await image.decode();
  const canvas = document.createElement('canvas');
  // a drawing may have no size of its own
  const size = longest ?? LONGEST_SIDE;
  Object.assign(canvas, boundedSize(image.naturalWidth || size, image.naturalHeight || size, longest));
  const context = canvas.getContext('2d')!;
  context.fillStyle = '#fff'; // a JPEG has no transparency
  context.fillRect(0, 0, canvas.width, canvas.height);
  context.drawImage(image, 0, 0, canvas.width, canvas.height);
  return canvas.toDataURL('image/jpeg');
}

/**
 * Lets the user choose a file in a browser. Call it before any `await`: WebKit opens nothing once the tap is over. Each
 * call has an input of its own, so that no picture goes to an earlier request.
 */
function chooseFile(source: 'CAMERA' | 'PHOTOS') {
  const input = document.createElement('input');
  Object.assign(input, { type: 'file', accept: 'image/*', hidden: true });
  if (source === 'CAMERA') input.setAttribute('capture', 'environment');
  return new Promise<File | undefined>((resolve) => {
    const end = () => {
      input.remove();
      resolve(input.files?.[0]);
    };
    input.addEventListener('change', end);
    input.addEventListener('cancel', end);
    document.body.append(input);
    input.click();
  });
}

async function fromPhone(source: 'CAMERA' | 'PHOTOS', phone: PhoneBridge) {
  const { Camera, CameraResultType, CameraSource } = await phone.camera();
  const how = source === 'CAMERA' ? CameraSource.Camera : CameraSource.Photos;
  const photo = await Camera.getPhoto({ quality: 80, resultType: CameraResultType.DataUrl, source: how });
  return photo?.dataUrl;
}

const UNREADABLE = {
  title: 'Picture Not Added',
  message: 'The picture could not be read. It may be damaged. Choose another one.',
};

/** Reports a picture that can't be read. Resolves to `undefined` then. */
export async function readPicture(dataUrl: string, overlay: OverlayService) {
  try {
    return await boundPicture(dataUrl);
  } catch (error) {
    await overlay.showErrorMessage(error, UNREADABLE);
    return undefined;
  }
}

/**
 * Takes a picture with the camera or from the device, and optionally lets the user crop it. Resolves to `undefined` if
 * the user canceled, or after telling them why it failed.
 */
export async function takePicture(
  source: 'CAMERA' | 'PHOTOS',
  crop: boolean,
  { phone, overlay }: { phone: PhoneBridge; overlay: OverlayService },
): Promise<PictureResult | undefined> {
  try {
    const file = phone.platform === 'web' ? await chooseFile(source) : undefined;
    const taken = file ? await blobToDataUrl(file) : phone.platform !== 'web' && (await fromPhone(source, phone));
    const dataUrl = taken && (await readPicture(taken, overlay));
    if (!dataUrl) return undefined;
    const load = () => import('./image-cropper');
    return { imageUrl: crop ? await overlay.showModal<string>(load, { dataUrl }) : dataUrl };
  } catch (error) {
    const isChoice = (error as Error | undefined)?.message === 'User cancelled photos app';
    if (!isChoice) await overlay.showErrorMessage(error, { title: UNREADABLE.title });
    return undefined;
  }
}
