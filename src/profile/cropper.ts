// A chunk of its own, loaded with its styles when the first photo is cut.
import 'cropperjs/dist/cropper.css'

export { default as Cropper } from 'cropperjs'
