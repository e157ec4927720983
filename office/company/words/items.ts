/** What is done to an inventory line, and the condition window: English, German. */
export default `
Condition|Zustand
Pack Method|Packart
Packer|Packer
Please Select Packer . . .|Bitte Packer wählen . . .
Set Defaults|Als Vorgabe
Clear Defaults|Vorgabe löschen
Set Default Record?|Vorgabe festlegen?
ON|EIN
OFF|AUS
Scratched|Zerkratzt
Dented|Verbeult
Chipped|Abgeplatzt
Stained|Fleckig
Loose|Locker
Faded|Verblichen
top|oben
left side|links
right side|rechts
front|vorn
back|hinten
leg|Bein
corner|Ecke
Edit Item|Gegenstand ändern
Edit Vehicle|Fahrzeug ändern
Edit Product|Produkt ändern
Add New Product|Neues Produkt
Item Materials|Packmaterial
Crating|Kiste
Crate Padding|Polsterung
Condition Orig|Zustand bei Abholung
Condition Dest|Zustand bei Lieferung
Details / Contents|Details / Inhalt
Special Handling|Besondere Behandlung
Serial No|Seriennummer
Lot Color|Farbe der Partie
Lot Number|Nummer der Partie
Length|Länge
Width|Breite
Height|Höhe
Depth|Tiefe
QTY|Menge
VOL|Volumen
Copy Item|Gegenstand kopieren
Split Item into X Parts?|In wie viele Teile zerlegen?
Void Item|Gegenstand stornieren
Void Items|Gegenstände stornieren
Restore Item|Gegenstand wiederherstellen
Delete Items?|Gegenstände löschen?
Delete Image(s)?|Bilder löschen?
Are you sure you want to void these items?|Diese Gegenstände wirklich stornieren?
Are you sure you want to restore this item?|Diesen Gegenstand wirklich wiederherstellen?
Are you sure you want to delete these Items?|Diese Gegenstände wirklich löschen?
Are you sure you want to delete all images linked to this item?|Auch alle Bilder dieses Gegenstands löschen?
One Pack type Only|Nur eine Verpackung
No photos yet.|Noch keine Fotos.
`;
