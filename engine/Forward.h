/*
 * Lets a header name engine types in pointers, references and function declarations without
 * including their definitions; code that derives from one, holds one by value or uses its members
 * still needs the full header.
 */
#pragma once

// Forward declarations of the engine's classes.
namespace engine {

class Ref;
class TextObject;
class NotificationCenter;

// Declared with the keyword of the definition, since a struct/class mismatch draws warnings and
// can break linking with MSVC.
struct Vec2;
struct Vec3;
struct Size;
struct Rect;
struct Color3B;
struct Color4B;

class Node;
class Layer;
class Scene;
class Director;
class Action;
class ActionInterval;
class ActionInstant;
class Touch;
class Event;
class TouchListener;
class KeyListener;
class PhysicsBody;

class Texture;
class SpriteFrame;
class ShaderProgram;

class Sprite;
class ColorLayer;
class NineSlice;
class Label;
class BitmapLabel;
class ClippingNode;
class DrawNode;
class RadialProgress;
class Particle;
class ShatterSprite;

class Widget;
class Button;
class Text;
class BitmapText;
class Layout;
class ImageView;
class LoadingBar;
class CheckBox;
class EditBox;
class RichText;
class ScrollView;
class TableView;
class TableViewCell;
class Menu;
class Timeline;

class Spine;
class WebSocket;
class SocketDelegate;

}  // namespace engine
