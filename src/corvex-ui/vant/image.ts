import { Image } from 'vant/es/image'

/** Screen readers skip a picture with an empty `alt`; without one they read out its address. */
Object.assign(Image.props, { alt: { type: String, default: '' } })
