import { modules } from '../core/registry'

/** The letters on a photographed card, in one piece: its number stands in groups. */
export async function readCardPhoto(photo: string): Promise<string> {
  const { img_content_type } = modules.my_camera
  const { data } = await modules.ocr.sendOCRRequest(`data:${img_content_type};base64,${photo}`, [])
  return (data?.annotation?.textAnnotations?.[0]?.description ?? '').replace(/\s/g, '')
}

/** The ten digits that name a card of SWAN; empty when there are none. */
export const controlCodeIn = (text: string): string => text.match(/\d{10}/)?.[0] ?? ''

/** The end of a card's number. */
export const lastDigitsIn = (text: string): string | undefined => text.match(/(?:\d{16})+/)?.[0].slice(-4)
