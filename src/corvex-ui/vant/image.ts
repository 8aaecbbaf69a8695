import { Image } from 'vant/es/image'

/** A picture without words is passed over; else its address would be read out. */
Object.assign(Image.props, { alt: { type: String, default: '' } })
